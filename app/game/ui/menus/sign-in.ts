/** The form for signing in or creating an account. The account itself is handled in `online/account/`. */

import { setHudText, setShown } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import { getHero } from "../../core/state/lookups";

type SignInMode = "login" | "register";

const element = <E extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as E;
const card = () => element("dvLoginForm").closest<HTMLElement>("[data-meteor-account-ui]") as HTMLElement;

const TEXTS = {
  login: { submit: "Sign in", prompt: "No pilot account yet?", toggle: "Create one", autocomplete: "current-password" },
  register: {
    submit: "Create account",
    prompt: "Already have a pilot account?",
    toggle: "Sign in",
    autocomplete: "new-password",
  },
} as const;

function setMode(mode: SignInMode): void {
  const texts = TEXTS[mode];
  const isNew = mode === "register";
  card().dataset.mode = mode;
  setShown(element("dvLoginConfirmField"), isNew);
  element<HTMLInputElement>("dvLoginConfirm").required = isNew;
  element<HTMLInputElement>("dvLoginPass").autocomplete = texts.autocomplete;
  setHudText(element("dvLoginSubmitLabel"), texts.submit);
  setHudText(element("dvRegisterPrompt"), texts.prompt);
  setHudText(element("dvRegister"), texts.toggle);
  const status = element("dvLoginStatus");
  setHudText(status, "");
  delete status.dataset.tone;
}

function submit(event: Event): void {
  event.preventDefault();
  const accounts = services.virizaPilotAccountsV49;
  if (card().dataset.mode === "register") accounts?.register(card());
  else accounts?.login(card());
}

/**
 * Called when the form appears. Focuses the first empty field, unless the button for guests comes first: phones would open
 * their keyboard over it.
 */
export function prepareSignIn(): void {
  element<HTMLImageElement>("dvLoginShip").src = getHero().previewSprite;
  // Later, because `online/account/` adds its own elements to the form during the same event.
  queueMicrotask(() => {
    if (card().classList.contains("dv-guest-first")) return;
    const isNamed = element<HTMLInputElement>("dvLoginUser").value !== "";
    element(isNamed ? "dvLoginPass" : "dvLoginUser").focus({ preventScroll: true });
  });
}

on("ready", () => {
  element("dvLoginForm").addEventListener("submit", submit);
  element("dvRegister").addEventListener("click", () => {
    const mode = card().dataset.mode === "register" ? "login" : "register";
    setMode(mode);
    element(mode === "register" ? "dvLoginUser" : "dvLoginPass").focus({ preventScroll: true });
  });
  window.addEventListener("viriza-account-changed", () => {
    if (services.virizaOnlineProfile?.authenticated()) setMode("login");
  });
});
