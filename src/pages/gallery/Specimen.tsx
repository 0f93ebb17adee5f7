// A named group of specimens in the gallery, and one specimen in it.
import type { ReactNode } from "react";

export function SpecimenGroup({ title, hint, children }: { title: string; hint?: string; children: ReactNode }) {
  return (
    <section>
      <h2 className="font-semibold">{title}</h2>
      {hint && <p className="text-ink-3">{hint}</p>}
      <div className="mt-3 flex flex-wrap items-start gap-x-5 gap-y-4">{children}</div>
    </section>
  );
}

export function Specimen({ label, className, children }: { label: string; className?: string; children: ReactNode }) {
  return (
    <div className={className}>
      <p className="mb-1.5 text-label text-ink-3">{label}</p>
      {children}
    </div>
  );
}
