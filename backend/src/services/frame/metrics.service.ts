// What this process measures of itself since it started: how fast it answers, how often it fails, how pages feel to people.

const samplesKept = 500;
/** Every figure is kept for the whole process, and again for the company's workspace that it belongs to. */
const wholeProcess = "_global";
/**
 * Names are compared in upper case, so "lcp" counts as LCP. As other names are refused, a tenant
 * has at most five series of vitals.
 */
const vitalNames = new Set(["LCP", "INP", "CLS", "FCP", "TTFB"]);

/**
 * The keys of this map also serve as the list of tenants when the text is rendered, which works
 * because recordRequest puts a latency under every key it counts.
 */
const latencies = new Map<string, Samples>();
const requests = new Map<string, { key: string; statusClass: string; count: number }>();
const serverErrors = new Map<string, number>();
const vitals = new Map<string, { key: string; name: string; samples: Samples }>();

/**
 * A ring: next is the index that the coming value is written to. Until samplesKept values are
 * there, it equals values.length.
 */
type Samples = { values: number[]; next: number };
type Measured = { tenant?: string | null };

export function recordRequest({
  tenant,
  durationMs,
  statusCode,
}: Measured & { durationMs: number; statusCode: number }): void {
  // A request with a tenant counts twice, under the tenant and under the whole process, so adding
  // up every series would double it.
  for (const key of keysOf(tenant)) {
    // A duration that is not finite becomes 0 rather than being dropped, so the request stays
    // among the samples and no NaN upsets the sorting in percentiles.
    addSample(entry(latencies, key, newSamples), Number.isFinite(durationMs) ? durationMs : 0);
    const statusClass = `${Math.floor(statusCode / 100)}xx`;
    entry(requests, `${key} ${statusClass}`, () => ({ key, statusClass, count: 0 })).count += 1;
    if (statusCode >= 500) serverErrors.set(key, getErrorCount(key) + 1);
  }
}

/** What browsers send is taken as it comes: a name or value that makes no sense is left out. */
export function recordWebVital({ tenant, name, value }: Measured & { name: unknown; value: unknown }): void {
  const vital = typeof name === "string" ? name.toUpperCase() : "";
  if (!vitalNames.has(vital) || typeof value !== "number" || !Number.isFinite(value) || value < 0) return;
  for (const key of keysOf(tenant)) {
    addSample(entry(vitals, `${key} ${vital}`, () => ({ key, name: vital, samples: newSamples() })).samples, value);
  }
}

export function getLatencyStats(tenant?: string) {
  const [p50, p95, p99] = percentiles(latencies.get(tenant ?? wholeProcess), [0.5, 0.95, 0.99]);
  // Counts the samples held, so it stops at samplesKept while getErrorCount goes on rising; a rate
  // cannot be made of the two.
  return { count: latencies.get(tenant ?? wholeProcess)?.values.length ?? 0, p50, p95, p99 };
}

export function getErrorCount(tenant?: string): number {
  return serverErrors.get(tenant ?? wholeProcess) ?? 0;
}

/** The text that monitoring programs read (Prometheus exposition format 0.0.4). */
export function renderPrometheusText(): string {
  const tenants = [...latencies.keys()].filter((key) => key !== wholeProcess);
  const lines = [
    ...family("kelo_http_request_duration_ms", "gauge", {
      help: "Request latency in milliseconds (rolling window, nearest-rank percentiles)",
      samples: [wholeProcess, ...tenants].flatMap((key) =>
        quantiles({ tenant: key }, latencies.get(key), [0.5, 0.95, 0.99]),
      ),
    }),
    ...family("kelo_http_requests_total", "counter", {
      help: "Total HTTP requests by status class",
      samples: [...requests.values()].map(({ key, statusClass, count }) => [
        { tenant: key, status_class: statusClass },
        count,
      ]),
    }),
    ...family("kelo_http_errors_total", "counter", {
      help: "Total 5xx responses",
      samples: [wholeProcess, ...tenants.filter((tenant) => getErrorCount(tenant) > 0)].map((tenant) => [
        { tenant },
        getErrorCount(tenant),
      ]),
    }),
  ];
  // Before the first vital arrives the family is left out whole, header lines included.
  if (vitals.size > 0) {
    const help = "Real-user Core Web Vitals from the browser (LCP/INP/FCP/TTFB in ms, CLS unitless)";
    const samples = [...vitals.values()].flatMap((vital) =>
      quantiles({ tenant: vital.key, name: vital.name }, vital.samples, [0.5, 0.75, 0.95]),
    );
    lines.push(...family("kelo_web_vital", "gauge", { help, samples }));
  }
  return `${lines.join("\n")}\n`;
}

type Labels = Record<string, string>;
type Sample = [labels: Labels, value: number];

function family(name: string, type: "gauge" | "counter", { help, samples }: { help: string; samples: Sample[] }) {
  return [
    `# HELP ${name} ${help}`,
    `# TYPE ${name} ${type}`,
    ...samples.map(([labels, value]) => `${name}${labelText(labels)} ${value}`),
  ];
}

function labelText(labels: Labels): string {
  // A label that holds _global is dropped, so the whole process is the series without a tenant.
  // Backslashes are doubled before quotes are escaped; the other way round would double the
  // backslashes just added.
  const pairs = Object.entries(labels)
    .filter(([, value]) => value !== wholeProcess)
    .map(([name, value]) => `${name}="${value.replaceAll("\\", "\\\\").replaceAll('"', '\\"')}"`);
  return pairs.length > 0 ? `{${pairs.join(",")}}` : "";
}

function quantiles(labels: Labels, samples: Samples | undefined, fractions: number[]): Sample[] {
  return percentiles(samples, fractions).flatMap((value, index) =>
    value === undefined ? [] : [[{ ...labels, quantile: String(fractions[index]) }, value]],
  );
}

/** Nearest rank, on a copy: the samples themselves stay in the order in which they came. */
function percentiles(samples: Samples | undefined, fractions: number[]): (number | undefined)[] {
  const sorted = [...(samples?.values ?? [])].sort((a, b) => a - b);
  // With four samples, 0.5 gives index 2, the third smallest, and 0.95 gives 3.8, floored to 3,
  // the largest. With none the index is -1 and the result undefined, which quantiles leaves out.
  return fractions.map((fraction) => sorted[Math.min(sorted.length - 1, Math.floor(fraction * sorted.length))]);
}

function newSamples(): Samples {
  return { values: [], next: 0 };
}

/** The newest takes the place of the oldest. */
function addSample(samples: Samples, value: number): void {
  // While the ring fills this appends; after index 499 comes 0, where the oldest value stands.
  samples.values[samples.next] = value;
  samples.next = (samples.next + 1) % samplesKept;
}

function keysOf(tenant: string | null | undefined): string[] {
  return tenant ? [tenant, wholeProcess] : [wholeProcess];
}

/**
 * What comes back is the object in the map itself, so callers change it in place; make runs only
 * for a new key.
 */
function entry<Value>(map: Map<string, Value>, key: string, make: () => Value): Value {
  const known = map.get(key);
  if (known !== undefined) return known;
  const made = make();
  map.set(key, made);
  return made;
}
