// A short tone for what went well or wrong, for those who switched it on.
import { isRecord } from "../../lib/isRecord.js";
import { readStoredProfile, type StoredProfile } from "./session.js";

/**
 * A call goes through two gates before it makes a sound: the name must be one of tones, and either
 * force or the profile's audioNotifications must ask for it. playToneBeep then opens an
 * AudioContext for this one tone, and play schedules the whole sound at once and closes the
 * context when it is over. A failure while the sound is being set up comes back as false, so the
 * caller's own work goes on.
 */
type BeepOptions = { force?: boolean; user?: StoredProfile | null; scope?: { AudioContext?: typeof AudioContext } };
type Tone = { type: OscillatorType; pitches: number[]; slides: boolean; gain: number; seconds: number };

const tones: Record<string, Tone> = {
  success: { type: "sine", pitches: [523.25, 659.25], slides: false, gain: 0.075, seconds: 0.36 },
  error: { type: "triangle", pitches: [165], slides: true, gain: 0.09, seconds: 0.3 },
  warning: { type: "triangle", pitches: [220], slides: true, gain: 0.09, seconds: 0.3 },
};

/** True when a tone was played. */
export function playToneBeep(tone = "success", options: BeepOptions = {}): boolean {
  const { force = false, user = readStoredProfile(), scope = typeof window === "undefined" ? {} : window } = options;
  const sound = tones[tone];
  const preferences = user?.preferences?.erp;
  // Only a real true counts, so a missing profile or a stored "true" in text stays silent unless
  // force is set.
  const isWanted = force || (isRecord(preferences) && preferences.audioNotifications === true);
  if (!sound || !isWanted || !scope.AudioContext) return false;
  try {
    play(new scope.AudioContext(), sound);
    return true;
  } catch {
    return false;
  }
}

function play(context: AudioContext, { type, pitches, slides, gain, seconds }: Tone): void {
  const end = context.currentTime + seconds;
  const volume = context.createGain();
  volume.gain.setValueAtTime(gain, context.currentTime);
  // An exponential ramp cannot end at zero, so it fades to 0.001 instead.
  volume.gain.exponentialRampToValueAtTime(0.001, end);
  volume.connect(context.destination);
  for (const pitch of pitches) {
    const oscillator = context.createOscillator();
    oscillator.type = type;
    oscillator.frequency.setValueAtTime(pitch, context.currentTime);
    // Falls by an octave: 165 Hz ends at 82.5 Hz after 0.3 seconds.
    if (slides) oscillator.frequency.exponentialRampToValueAtTime(pitch / 2, end);
    oscillator.connect(volume);
    oscillator.start();
    oscillator.stop(end);
  }
  // The extra 50 ms let the oscillators stop first: 0.36 seconds close after 410 ms.
  setTimeout(() => void context.close().catch(() => {}), seconds * 1000 + 50);
}
