// The frame of every page before the workspace opens: the form on a white sheet, and beside it a ruled column.
import type { ReactNode } from "react";
import { classNames } from "../../design-system/classNames.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { clientVersion } from "../../lib/buildInfo.js";
import { useConnectivity } from "../../lib/connectivity.js";
import { useDocumentTitle } from "../../lib/useDocumentTitle.js";
import { KeloMark } from "../KeloMark.js";
import { WindowControls } from "../WindowControls.js";
import { LanguageList, LanguageSelect } from "./LanguageList.js";

type AuthWorkspaceFrameProps = {
  title: string;
  /** One line under the title. */
  introduction?: ReactNode;
  /** What the column holds in place of the languages, which then move to the head. */
  column?: ReactNode;
  /** Inside the workspace its own language holds. */
  offersLanguages?: boolean;
  /** A form with two columns of fields needs more room than a sign-in. */
  wide?: boolean;
  children?: ReactNode;
};

export function AuthWorkspaceFrame({
  title,
  introduction,
  column,
  offersLanguages = true,
  wide = false,
  children,
}: AuthWorkspaceFrameProps) {
  const translate = useTranslate();
  const isConnected = useConnectivity() === "online";
  useDocumentTitle(title);
  return (
    <div
      data-window-drag=""
      className="relative grid min-h-dvh grid-cols-[11fr_7fr] bg-page text-ink max-medium:grid-cols-1"
    >
      <div className="flex justify-center px-5 py-12 max-medium:py-5 medium:justify-start medium:ps-[22%]">
        <div className={classNames("flex w-full flex-col", wide ? "max-w-140" : "max-w-90")}>
          <header className="flex h-7.5 items-center gap-2.5 text-heading whitespace-nowrap">
            <KeloMark className="size-6.5" />
            Kelo Rorovi
            {offersLanguages && (
              <div className={classNames("ms-auto w-32 font-normal text-body", !column && "medium:hidden")}>
                <LanguageSelect />
              </div>
            )}
          </header>
          {/* Steps of different height begin at the same place. */}
          <main className={classNames("py-10", column ? "mt-[9vh] mb-auto" : "my-auto")}>
            <h1 className="text-display">{title}</h1>
            {introduction && <p className="mt-1.5 text-ink-2">{introduction}</p>}
            {children && <div className="mt-7">{children}</div>}
          </main>
          <footer className="flex h-5 items-center justify-between text-label text-ink-3">
            <span className="flex items-center gap-2">
              {isConnected && (
                <>
                  <span className="size-1.75 rounded-full bg-positive" />
                  {translate("Connected")}
                </>
              )}
            </span>
            {translate("Version {version}", { version: clientVersion })}
          </footer>
        </div>
      </div>
      <div className="absolute end-0 top-0">
        <WindowControls />
      </div>
      <aside className="border-s border-line-2 bg-frame max-medium:hidden">
        {/* Stays where it is while a long form beside it grows and scrolls. */}
        <div className="sticky top-0 flex h-dvh flex-col justify-center">{column ?? <LanguageList />}</div>
      </aside>
    </div>
  );
}
