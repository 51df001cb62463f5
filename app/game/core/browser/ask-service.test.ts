/*
 * Checks how a server's answer becomes either data or an error that the game can show and act on.
 * `readAnswer` takes the success flag, the status and the raw text, so no request is sent here.
 * What it throws goes on to `messageOf` for the player's text and to `refusalOf` for the status,
 * code and retry time.
 */
import { expect, test } from "vitest";
import { messageOf, readAnswer, refusalOf } from "./ask-service";

test.each([
  [200, '{"token":"t"}', { token: "t" }],
  [200, "", "The online server returned an invalid response. Please try again later."],
  [502, "<html>Bad gateway</html>", "The online server returned an invalid response. Please try again later."],
  [500, "[]", "Online request failed (500)."],
  [409, '{"error":"profile-conflict","revision":4}', "profile-conflict"],
])("an answer with status %i and the text %j", (status, text, expected) => {
  // Wrapped in a function so that `toThrow` can catch the error; a string in the table means a
  // throw whose message contains it.
  const read = () => readAnswer(status < 300, status, text);
  if (typeof expected === "string") expect(read).toThrow(expected);
  else expect(read()).toEqual(expected);
});

test.each([
  ['{"error":"This pilot name is taken."}', "This pilot name is taken."],
  ['{"error":"game-session-lost","message":"Another device flies."}', "Another device flies."],
  ['{"error":"internal-error"}', "Unable to sign in."],
])("%s is shown to the player as: %s", (text, message) => {
  try {
    readAnswer(false, 400, text);
  } catch (error) {
    expect(messageOf(error, "Unable to sign in.")).toBe(message);
  }
  // Without this count, an answer that doesn't throw would skip the catch block and pass
  // unchecked.
  expect.assertions(1);
});

test("a refusal has a code and a retry time, a broken connection has neither", () => {
  try {
    readAnswer(false, 409, '{"error":"account-already-playing","retryAfterMs":12001}');
  } catch (error) {
    expect(refusalOf(error)).toMatchObject({ status: 409, code: "account-already-playing", retryAfterMs: 12001 });
  }
  expect(refusalOf(new TypeError("Failed to fetch"))).toMatchObject({ status: 0, code: "", retryAfterMs: 0 });
});
