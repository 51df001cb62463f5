/** The sign-in card's form: signing in, or making an account. The account itself belongs to the online room. */

import { setHudText, setShown } from "../../core/browser/page-elements";
import { on } from "../../core/moments";
import { services } from "../../core/services";
import { getHero } from "../../core/state/lookups";

type SignInMode = "login" | "register";

const element = <E extends HTMLElement = HTMLElement>(id: string) => document.getElementById(id) as E;
const card = () => element("dvLoginForm").closest<HTMLElement>("[data-meteor-account-ui]") as HTMLElement;

const WORDS = {
  login: { submit: "Sign in", prompt: "No pilot account yet?", toggle: "Create one", hint: "current-password" },
  register: {
    submit: "Create account",
    prompt: "Already have a pilot account?",
    toggle: "Sign in",
    hint: "new-password",
  },
} as const;

function setMode(mode: SignInMode): void {
  const words = WORDS[mode];
  const isNew = mode === "register";
  card().dataset.mode = mode;
  setShown(element("dvLoginConfirmField"), isNew);
  element<HTMLInputElement>("dvLoginConfirm").required = isNew;
  element<HTMLInputElement>("dvLoginPass").autocomplete = words.hint;
  setHudText(element("dvLoginSubmitLabel"), words.submit);
  setHudText(element("dvRegisterPrompt"), words.prompt);
  setHudText(element("dvRegister"), words.toggle);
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
 * Readies the card as it appears. The cursor goes to what is still to be typed, except where a guest's button comes first:
 * phones would raise their keyboard.
 */
export function welcomePilot(): void {
  element<HTMLImageElement>("dvLoginShip").src = getHero().previewSprite;
  // The account, which hears of the same change, still puts its own parts on the card.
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
