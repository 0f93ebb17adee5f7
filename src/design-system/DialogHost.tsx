// Shows the questions that code asks. It stands once in the client, above everything.
import { type FormEvent, useEffect, useId, useState, useSyncExternalStore } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { messageOf } from "../lib/apiErrors.js";
import { registerStepUpPrompt } from "../lib/exportStepUp.js";
import { requestPasskeyAssertion } from "../lib/passkey.js";
import { Button } from "./Button.js";
import { ConfirmDialog } from "./ConfirmDialog.js";
import { promptCredentials, type Question, readQuestions, removeQuestion, subscribeQuestions } from "./dialogs.js";
import { Field, FormError } from "./Field.js";
import { Input } from "./Input.js";
import { Modal } from "./Modal.js";

/**
 * Draws the first question waiting in the shared store, and the next one once that is removed. An
 * answer is not given at once: it is stored as a function, which closes the window, and only after
 * the closing does the question leave the store and the stored function run. Yes-or-no questions
 * go to a confirm window, while those for text or credentials share a prompt with one input.
 */
export function DialogHost() {
  // React compares snapshots by identity, so the store has to hand out the same array until its
  // questions change.
  const [question] = useSyncExternalStore(subscribeQuestions, readQuestions);
  useEffect(() => registerStepUpPrompt(promptCredentials), []);
  // The key remounts everything for a new question, so neither the typed text nor a stored answer
  // carries over.
  return question ? <Asked key={question.id} question={question} /> : null;
}

function Asked({ question }: { question: Question }) {
  // The answer waits until the window has gone, so that what follows finds the focus where it was.
  const [finish, setFinish] = useState<(() => void) | null>(null);
  // Wrapped in a function because a state setter calls any function it is given. Passing the
  // answer directly would run it at once and store its result.
  const answer = (give: () => void) => setFinish(() => give);
  const props = {
    open: finish === null,
    onAfterClose: () => {
      // Removed before the answer runs, so code that goes on from the answer finds this question
      // already gone.
      removeQuestion(question);
      finish?.();
    },
  };
  if (question.kind === "confirm") {
    return (
      <ConfirmDialog
        {...props}
        {...question.options}
        onConfirm={() => answer(() => question.answer(true))}
        onCancel={() => answer(() => question.answer(false))}
      />
    );
  }
  return <Prompt {...props} question={question} onAnswer={answer} />;
}

type PromptProps = {
  open: boolean;
  onAfterClose: () => void;
  question: Exclude<Question, { kind: "confirm" }>;
  onAnswer: (give: () => void) => void;
};

function Prompt({ open, onAfterClose, question, onAnswer }: PromptProps) {
  const translate = useTranslate();
  const formId = useId();
  const { options } = question;
  const [text, setText] = useState(options.defaultValue ?? "");
  const [problem, setProblem] = useState("");
  // A confirm word outranks the required flag and must match exactly: for "DELETE", neither
  // "delete" nor "DELETE " will do. Without one, a required answer needs more than spaces, and an
  // optional one may be empty.
  const isComplete = options.confirmWord ? text === options.confirmWord : !options.required || text.trim() !== "";

  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!isComplete) return;
    // The text is handed over as typed, with its outer spaces, as trimming serves only the check
    // above.
    if (question.kind === "text") onAnswer(() => question.answer(text));
    else onAnswer(() => question.answer({ reauthPassword: text }));
  };
  const confirmWithPasskey = async () => {
    if (question.kind !== "credentials") return;
    // A failure gives no answer, so the window stays open with the message and the password can
    // still be typed.
    try {
      const credentials = await requestPasskeyAssertion();
      onAnswer(() => question.answer(credentials));
    } catch (error) {
      // Browsers reject with this name when the user dismisses the passkey window or lets it time
      // out.
      const isCancelled = error instanceof Error && error.name === "NotAllowedError";
      setProblem(isCancelled ? translate("The passkey was not confirmed.") : messageOf(error));
    }
  };
  // Asked with typeof, since naming a global that a browser lacks would throw.
  const offersPasskey = question.kind === "credentials" && typeof PublicKeyCredential !== "undefined";
  return (
    <Modal
      open={open}
      onAfterClose={onAfterClose}
      size="sm"
      title={options.title}
      description={options.description}
      closeOnBackdrop={false}
      maximizable={false}
      onClose={() => onAnswer(() => question.answer(null))}
      footer={
        <>
          {offersPasskey && (
            <Button variant="plain" className="me-auto" onClick={confirmWithPasskey}>
              {translate("Use a passkey")}
            </Button>
          )}
          <Button data-modal-cancel="true" onClick={() => onAnswer(() => question.answer(null))}>
            {options.cancelLabel ?? translate("Cancel")}
          </Button>
          <Button
            type="submit"
            form={formId}
            data-modal-submit="true"
            variant={options.variant === "danger" ? "confirmDanger" : "primary"}
            disabled={!isComplete}
          >
            {options.confirmLabel ?? translate("Confirm")}
          </Button>
        </>
      }
    >
      <form id={formId} onSubmit={submit} className="flex flex-col gap-3">
        <Field label={options.label ?? options.title} required={options.required}>
          <Input
            type={question.kind === "credentials" ? "password" : (options.type ?? "text")}
            autoComplete={question.kind === "credentials" ? "current-password" : "off"}
            value={text}
            placeholder={options.placeholder}
            readOnly={options.readOnly}
            onChange={(event) => setText(event.target.value)}
          />
        </Field>
        <FormError message={problem} />
      </form>
    </Modal>
  );
}
