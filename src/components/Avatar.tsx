// A person by their picture, or by the first letters of their name.
import { classNames } from "../design-system/classNames.js";

type AvatarProps = { name?: string; picture?: string | null; className?: string };

export function Avatar({ name = "", picture, className }: AvatarProps) {
  const classes = classNames("size-5.5 shrink-0 rounded-full text-[9px]", className);
  if (picture) return <img src={picture} alt="" className={classNames(classes, "object-cover")} />;
  // Drawn by the style sheet: read aloud, two letters mean nothing.
  return (
    <span
      data-initials={initialsOf(name)}
      className={classNames(
        classes,
        "flex items-center justify-center bg-ink-2 font-semibold text-page before:content-[attr(data-initials)]",
      )}
    />
  );
}

function initialsOf(name: string): string {
  const words = name.split(/[\s@.]+/).filter(Boolean);
  return [words[0], words.length > 1 ? words.at(-1) : ""]
    .map((word) => [...(word ?? "")][0] ?? "")
    .join("")
    .toUpperCase();
}
