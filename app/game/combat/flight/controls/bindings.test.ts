/*
 * Checks key bindings from the stored text to the labels that the player reads. Browser globals
 * are replaced with small stubs, and a map serves as the storage. The settings are one object that
 * the tests change in place, so they are read anew from an empty store before each test. The
 * guessed keyboard layout isn't reset there, which is why the label tests begin by guessing one.
 */
import { beforeEach, describe, expect, it, test, vi } from "vitest";
import { actionDefinitions } from "./actions.data";
import "./panel";
import { bindingLabel, defaultBindings, fixedKey, readSettings, setBinding, settings } from "./bindings";
import { codeLabel, guessLayout, noteLayoutKey } from "./key-labels";

const store = new Map<string, string>();
vi.stubGlobal("localStorage", {
  getItem: (key: string) => store.get(key) ?? null,
  setItem: (key: string, text: string) => store.set(key, text),
});
vi.stubGlobal("document", { getElementById: () => null });
vi.stubGlobal("window", new EventTarget());

/**
 * Has to equal the storage key in bindings.ts, which isn't exported.
 */
const KEY = "drovanneControlsV107";
const ALL = { bindings: defaultBindings, pauseOnBlur: true, announceTargets: true };

beforeEach(() => {
  store.clear();
  readSettings();
});

// Only a strict false turns a setting off, so 0 and null count as on. With dash on KeyE and an
// empty cycleTarget, the latter falls back to its default, also KeyE; two actions then share a key
// and all bindings are reset.
test.each([
  { stored: "not JSON {", read: ALL },
  { stored: "null", read: ALL },
  { stored: { bindings: { pause: "Escape" } }, read: ALL },
  { stored: { bindings: { dash: "ShiftLeft", ability: "Tab", pause: "A", moveLeft: 7, fly: "KeyF" } }, read: ALL },
  { stored: { bindings: { dash: "KeyF", pause: "F9" } }, read: { dash: "KeyF", pause: "F9" } },
  // Duplicate keys: both stored, or one stored and one default.
  { stored: { bindings: { dash: "KeyF", ability: "KeyF" } }, read: ALL },
  { stored: { bindings: { dash: "KeyE", cycleTarget: "" } }, read: ALL },
  { stored: { pauseOnBlur: 0, announceTargets: null }, read: ALL },
  { stored: { pauseOnBlur: false }, read: { ...ALL, pauseOnBlur: false } },
])("reads stored settings: $stored", ({ stored, read }) => {
  store.set(KEY, typeof stored === "string" ? stored : JSON.stringify(stored));
  readSettings();
  // Rows without a "bindings" entry list just the bindings that matter; toMatchObject ignores the
  // others.
  expect("bindings" in read ? settings : settings.bindings).toMatchObject(read);
});

test("every action keeps a key of its own", () => {
  expect(setBinding("dash", "KeyE")).toBe(true);
  // Dash takes KeyE from cycleTarget, which gets dash's old Space in exchange.
  expect(settings.bindings).toMatchObject({ dash: "KeyE", cycleTarget: "Space" });
  expect(setBinding("dash", "ShiftLeft")).toBe(false);
  expect(setBinding("pause", "KeyW")).toBe(true);
  expect(new Set(Object.values(settings.bindings)).size).toBe(actionDefinitions.length);

  const kept = { ...settings.bindings };
  // setBinding has already saved the swaps, so reading them back must change nothing.
  readSettings();
  expect(settings.bindings).toEqual(kept);
});

test("a fixed command moves to the default key of the action that took its key", () => {
  settings.bindings = { ...defaultBindings, dash: "KeyF", ability: "Space", pause: "KeyX" };
  // KeyF belongs to dash, whose default Space belongs to ability, whose default Digit1 is free.
  // KeyZ is bound to nothing and stays.
  expect(["KeyF", "KeyZ", "KeyX"].map(fixedKey)).toEqual(["Digit1", "KeyZ", "KeyP"]);
});

describe("labels", () => {
  it.each([
    ["en-GB", { KeyW: "W", Digit1: "1", Numpad7: "Numpad 7", PageUp: "Page Up", Escape: "Esc", F5: "F5" }],
    ["fr", { KeyW: "Z", KeyQ: "A", KeyM: ",", Semicolon: "M", KeyE: "E" }],
    ["de-AT", { KeyZ: "Y", KeyY: "Z", KeyQ: "Q" }],
    ["fr-CA", { KeyW: "W", IntlBackslash: "Intl Backslash", "": "" }],
  ])("in %s", (language, labels) => {
    guessLayout(language);
    expect(Object.fromEntries(Object.keys(labels).map((code) => [code, codeLabel(code)]))).toEqual(labels);
  });

  it("adapt to the keys that are pressed", () => {
    guessLayout("fr-FR");
    expect(bindingLabel("moveForward")).toBe("Z");
    // On a French layout this key would type "a". The "q" disproves the guess, so the label of
    // KeyW changes although that key wasn't pressed.
    noteLayoutKey("KeyQ", "q");
    expect(bindingLabel("moveForward")).toBe("W");
    noteLayoutKey("KeyW", "ц");
    expect(bindingLabel("moveForward")).toBe("Ц");
    // Neither a dead key nor a digit may replace the letter already learned for this key.
    noteLayoutKey("KeyW", "Dead");
    noteLayoutKey("KeyW", "1");
    expect(bindingLabel("moveForward")).toBe("Ц");
  });
});
