// Whether things may move, and how long they take. The person, the company and the system each can say no.
import { useSyncExternalStore } from "react";
import type { UiTemplate } from "../../../lib/uiTemplate.js";
import { changeListeners } from "../../lib/changeListeners.js";

export type MotionFeature = "spatial" | "list" | "ambient" | "icon" | "modal" | "theme" | "public";

const defaultDurations = {
  base: 180,
  exit: 120,
  fluid: 220,
  fast: 120,
  selection: 120,
  popover: 120,
  popoverExit: 90,
  theme: 180,
  layout: 220,
  window: 180,
  publicReveal: 320,
};
export type DurationToken = keyof typeof defaultDurations;

export const motionEasing = {
  standard: "cubic-bezier(0.16, 1, 0.3, 1)",
  enter: "cubic-bezier(0.16, 1, 0.3, 1)",
  exit: "cubic-bezier(0.4, 0, 1, 1)",
  layout: "cubic-bezier(0.22, 0.25, 0, 1)",
};

type MotionWishes = Pick<UiTemplate, "reducedMotion" | "effects">;

const changes = changeListeners();
const systemWish = typeof matchMedia === "function" ? matchMedia("(prefers-reduced-motion: reduce)") : null;
let wishes: MotionWishes | null = null;

/** Follows the appearance of the workspace. Style sheets read the same from the document element. */
export function applyMotionWishes(next: MotionWishes): void {
  wishes = next;
  const root = document.documentElement;
  root.dataset.motion = next.reducedMotion ? "reduced" : "full";
  root.style.setProperty("--motion-hover", `${next.effects.hoverMs}ms`);
  root.style.setProperty("--motion-panel", `${next.effects.panelMs}ms`);
  root.style.setProperty("--motion-window", `${next.effects.modalMs}ms`);
  changes.notify();
}

export function isMotionReduced(feature: MotionFeature = "spatial"): boolean {
  if (typeof window === "undefined" || systemWish?.matches || wishes?.reducedMotion) return true;
  const effects = wishes?.effects;
  if (feature === "modal") return effects?.modalMotion === false;
  if (feature === "icon") return effects?.iconMotion === false;
  if (feature === "list") return effects?.listMotion !== true;
  if (feature === "ambient") return effects?.ambientMotion !== true;
  return false;
}

/** True when things of this kind must not move. */
export function useMotionPolicy(feature: MotionFeature = "spatial"): boolean {
  return useSyncExternalStore(
    subscribeMotionPolicy,
    () => isMotionReduced(feature),
    () => true,
  );
}

/** True when the person or the system asked for less movement altogether. */
export function useReducedMotion(): boolean {
  return useMotionPolicy("spatial");
}

export function motionDuration(token: DurationToken): number {
  if (token === "window") return wishes?.effects.modalMs ?? defaultDurations.window;
  if (token === "base") return wishes?.effects.panelMs ?? defaultDurations.base;
  return defaultDurations[token];
}

export function subscribeMotionPolicy(listener: () => void): () => void {
  const stop = changes.subscribe(listener);
  systemWish?.addEventListener("change", listener);
  return () => {
    stop();
    systemWish?.removeEventListener("change", listener);
  };
}
