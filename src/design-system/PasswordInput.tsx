// A password, with an eye to read it: typing it blind twice is how people end up locked out.
import { useState } from "react";
import { useTranslate } from "../i18n/useTranslate.js";
import { IconButton } from "./Button.js";
import { Input, type InputProps } from "./Input.js";
import { HideIcon, ShowIcon } from "./icons.js";

export function PasswordInput(props: Omit<InputProps, "type" | "label">) {
  const translate = useTranslate();
  const [isShown, setIsShown] = useState(false);
  return (
    <div className="relative">
      <Input
        {...props}
        type={isShown ? "text" : "password"}
        dir="ltr"
        autoCapitalize="none"
        spellCheck={false}
        className="pr-9"
      />
      <IconButton
        icon={isShown ? HideIcon : ShowIcon}
        label={isShown ? translate("Hide password") : translate("Show password")}
        size="small"
        className="absolute top-1/2 right-1 -translate-y-1/2 text-ink-3"
        onClick={() => setIsShown(!isShown)}
      />
    </div>
  );
}
