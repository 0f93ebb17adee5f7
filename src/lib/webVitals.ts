// Measures how quickly the page answered the person, and reports it once, when the page is left.
import { apiUrl } from "./apiRequest.js";

/**
 * Collects timings in one record while the page is open and sends them in a single request when it
 * is first hidden or left. Each observer writes its own entry in vitals, and report stops them
 * all, drops unusable numbers and posts the rest. The flag isStarted keeps a second call from
 * observing and reporting twice.
 */
let isStarted = false;

export function initWebVitals(): void {
  if (isStarted || typeof PerformanceObserver === "undefined") return;
  isStarted = true;
  const vitals: Record<string, number> = {};
  const observers = [
    observe("largest-contentful-paint", (entry) => {
      vitals.LCP = entry.startTime;
    }),
    observe("paint", (entry) => {
      if (entry.name === "first-contentful-paint") vitals.FCP = entry.startTime;
    }),
    observe("layout-shift", (entry: PerformanceEntry & { value?: number; hadRecentInput?: boolean }) => {
      // Shifts that follow the person's own input are expected and left out. The others add up:
      // 0.05 and 0.02 give 0.07.
      if (!entry.hadRecentInput) vitals.CLS = (vitals.CLS ?? 0) + (entry.value ?? 0);
    }),
    observe("event", (entry) => {
      vitals.INP = Math.max(vitals.INP ?? 0, entry.duration);
    }),
  ];
  const [navigation] = performance.getEntriesByType("navigation");
  if (navigation instanceof PerformanceNavigationTiming) vitals.TTFB = navigation.responseStart;

  let isReported = false;
  const report = () => {
    if (isReported) return;
    // Set before sending, because hiding and leaving the page can both call report.
    isReported = true;
    for (const observer of observers) observer?.disconnect();
    // Rounds to three decimals: 0.12345 is sent as 0.123. What was never measured has no entry, so
    // it is not sent as zero.
    const measured = Object.entries(vitals)
      .filter(([, value]) => Number.isFinite(value) && value >= 0)
      .map(([name, value]) => ({ name, value: Math.round(value * 1000) / 1000 }));
    if (measured.length === 0) return;
    void fetch(apiUrl("/rum"), {
      method: "POST",
      keepalive: true,
      headers: { "Content-Type": "application/json" },
      body: JSON.stringify({ vitals: measured }),
    }).catch(() => {});
  };
  document.addEventListener("visibilitychange", () => document.hidden && report());
  window.addEventListener("pagehide", report);
}

function observe(type: string, note: (entry: PerformanceEntry) => void): PerformanceObserver | null {
  try {
    const observer = new PerformanceObserver((list) => list.getEntries().forEach(note));
    // With buffered, entries from before the observer existed are delivered too.
    const options: PerformanceObserverInit & { durationThreshold?: number } = { type, buffered: true };
    if (type === "event") options.durationThreshold = 40;
    observer.observe(options);
    return observer;
  } catch {
    return null;
  }
}
