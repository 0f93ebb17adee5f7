// The program's own mark, for places where no company's logo stands.

export function KeloMark({ className }: { className?: string }) {
  return (
    <svg viewBox="0 0 32 32" aria-hidden="true" className={className}>
      <rect width="32" height="32" rx="7" className="fill-accent" />
      <path
        d="M11.5 8v16M21 8.5l-9 8.5 9.5 7"
        fill="none"
        strokeWidth="3.2"
        strokeLinecap="square"
        className="stroke-on-accent"
      />
    </svg>
  );
}
