// A picture chosen from the device, made small enough to be kept with its record.
import { type ChangeEvent, useRef, useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { Button } from "./Button.js";
import { classNames } from "./classNames.js";
import { type FieldControlProps, useFieldControlProps } from "./fieldContext.js";
import { UploadIcon } from "./icons.js";

type PictureInputProps = {
  /** The picture itself, as a data address; empty for none. */
  value: string;
  /**
   * Gets a data address when a picture was taken and null when it was removed.
   */
  onChange: (value: string | null) => void;
  disabled?: boolean;
  /** Its longest side in pixels. */
  side: number;
  /** The longest text that may carry it. */
  characters: number;
  /** Cut to a square from its middle, as faces are shown. */
  square?: boolean;
};

/**
 * The real file input is hidden from view and taken out of the tab order; the visible button opens
 * it by a click from code. Nothing is uploaded here: the owner receives the finished picture as
 * text and shows it again through `value`.
 */
export function PictureInput({ value, onChange, disabled, side, characters, square = false }: PictureInputProps) {
  const translate = useTranslate();
  const described = useFieldControlProps<FieldControlProps>({});
  const file = useRef<HTMLInputElement>(null);
  const [problem, setProblem] = useState("");
  const take = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    // Taken out before the input is emptied, since emptying it clears its list of files. The file
    // itself stays readable afterwards.
    const [chosen] = target.files ?? [];
    // The same file may be chosen again.
    target.value = "";
    // The list may be empty when the dialog was cancelled. An earlier message is then left
    // standing.
    if (!chosen) return;
    setProblem("");
    // The `accept` attribute merely guides the file dialog, which still lets people pick other
    // files, so the type is checked again.
    if (!chosen.type.startsWith("image/")) {
      setProblem(translate("Invalid image format."));
      return;
    }
    try {
      // A file that calls itself a picture but cannot be decoded is rejected in here and ends in
      // the message below, with the old value kept.
      onChange(await fittingPicture(chosen, { side, characters, square }));
    } catch {
      setProblem(translate("Failed to load image."));
    }
  };
  return (
    <div className="flex items-center gap-3">
      <span
        className={classNames(
          "flex h-14 shrink-0 items-center justify-center overflow-hidden border border-line-2 bg-well text-label text-ink-3",
          square ? "w-14 rounded-full" : "w-28 rounded-control",
        )}
      >
        {value ? <img src={value} alt="" className="size-full object-contain" /> : translate("None")}
      </span>
      <input
        ref={file}
        {...described}
        type="file"
        accept="image/*"
        disabled={disabled}
        onChange={take}
        className="sr-only"
        tabIndex={-1}
      />
      <Button icon={UploadIcon} disabled={disabled} onClick={() => file.current?.click()}>
        {translate("Choose picture")}
      </Button>
      {value && (
        <Button variant="plain" disabled={disabled} onClick={() => onChange(null)}>
          {translate("Remove")}
        </Button>
      )}
      {problem && (
        <span role="alert" className="text-label text-negative">
          {problem}
        </span>
      )}
    </div>
  );
}

/** Drawn smaller and smaller until its text fits. */
async function fittingPicture(
  file: File,
  { side, characters, square }: Required<Pick<PictureInputProps, "side" | "characters" | "square">>,
) {
  const source = await createImageBitmap(file);
  const shortest = Math.min(source.width, source.height);
  // The part of the source that is used, in its own pixels. For a square it is as wide and high as
  // the shorter side.
  const [width, height] = square ? [shortest, shortest] : [source.width, source.height];
  // Begins at the scale that brings the longest side down to `side`, and never above 1, so small
  // pictures are not blown up. A source of 4000 by 3000 with `side` 400 is first drawn at 400 by
  // 300, then at 320 by 240, then at 256 by 192. Each try is drawn from the source, not from the
  // try before, so blur does not add up.
  for (let scale = Math.min(1, side / Math.max(width, height)); ; scale *= 0.8) {
    const canvas = document.createElement("canvas");
    // At least one pixel: a strip of 5000 by 2 brought to 100 wide would round to a height of 0,
    // and a canvas without area gives no picture.
    canvas.width = Math.max(1, Math.round(width * scale));
    canvas.height = Math.max(1, Math.round(height * scale));
    // Centres the cut. A square from 4000 by 3000 starts 500 from the left and 0 from the top;
    // without a cut both are 0.
    const [left, top] = [(source.width - width) / 2, (source.height - height) / 2];
    canvas.getContext("2d")?.drawImage(source, left, top, width, height, 0, 0, canvas.width, canvas.height);
    // PNG keeps transparency and has no quality to turn down, so fewer pixels are the way to a
    // shorter text. The length checked next is that of the whole data address, its prefix
    // included.
    const picture = canvas.toDataURL("image/png");
    if (picture.length <= characters) return picture;
  }
}
