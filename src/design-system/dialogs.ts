// Questions that code asks a person and waits for: yes or no, a text, or the password once more.
import type { ReactNode } from "react";
import { changeListeners } from "../lib/changeListeners.js";
import type { StepUpCredentials } from "../lib/exportStepUp.js";
import type { ConfirmVariant } from "./ConfirmDialog.js";

export type ConfirmOptions = {
  title: string;
  description?: ReactNode;
  confirmLabel?: string;
  cancelLabel?: string;
  variant?: ConfirmVariant;
};
export type PromptOptions = ConfirmOptions & {
  label?: string;
  type?: "text" | "password";
  placeholder?: string;
  defaultValue?: string;
  required?: boolean;
  /** The text is only there to be copied. */
  readOnly?: boolean;
  /** Confirms only when exactly this word was typed. */
  confirmWord?: string;
};

export type Question =
  | { kind: "confirm"; id: number; options: ConfirmOptions; answer: (confirmed: boolean) => void }
  | { kind: "text"; id: number; options: PromptOptions; answer: (text: string | null) => void }
  | {
      kind: "credentials";
      id: number;
      options: PromptOptions;
      answer: (credentials: StepUpCredentials | null) => void;
    };

const changes = changeListeners();
let questions: readonly Question[] = [];
let lastId = 0;

/** True when confirmed. */
export function confirm(options: ConfirmOptions): Promise<boolean> {
  return new Promise((resolve) => ask({ kind: "confirm", id: 0, options, answer: resolve }));
}

/** The text, or null when cancelled. */
export function promptText(options: PromptOptions): Promise<string | null> {
  return new Promise((resolve) => ask({ kind: "text", id: 0, options, answer: resolve }));
}

/** What the server accepts as proof that the right person is at the keyboard, to be merged into a request's body. */
export function promptCredentials(options: PromptOptions): Promise<StepUpCredentials | null> {
  return new Promise((resolve) => ask({ kind: "credentials", id: 0, options, answer: resolve }));
}

const dialogs = { confirm, promptText, promptCredentials };

export function useDialogs(): typeof dialogs {
  return dialogs;
}

export function readQuestions(): readonly Question[] {
  return questions;
}

export const subscribeQuestions = changes.subscribe;

export function removeQuestion(question: Question): void {
  change(questions.filter((other) => other !== question));
}

/** One question is asked at a time; the others wait their turn. */
function ask(question: Question): void {
  lastId += 1;
  change([...questions, { ...question, id: lastId }]);
}

function change(next: readonly Question[]): void {
  questions = next;
  changes.notify();
}
