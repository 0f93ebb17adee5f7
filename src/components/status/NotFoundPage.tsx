// The answer to an address that leads nowhere.
import { Link } from "react-router";
import { buttonClasses } from "../../design-system/Button.js";
import { useTranslate } from "../../i18n/useTranslate.js";
import { StatusPage } from "./StatusPage.js";

/**
 * Fills StatusPage with a title, a hint and one link that looks like a primary button. With
 * publicSite the link leads to "/login", for visitors without a session; left out, the flag is
 * false and the link leads to "/".
 */
export function NotFoundPage({ publicSite = false }: { publicSite?: boolean }) {
  const translate = useTranslate();
  return (
    <StatusPage
      title={translate("There is no page at this address")}
      action={
        <Link to={publicSite ? "/login" : "/"} className={buttonClasses({ variant: "primary" })}>
          {publicSite ? translate("Go to sign-in") : translate("Go to the dashboard")}
        </Link>
      }
    >
      {translate("The link may be old, or the address was mistyped.")}
    </StatusPage>
  );
}
