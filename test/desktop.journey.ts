/** Tests the desktop window, hidden and with a small page instead of the game. */
import { mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { openBrowserWindow } from "../shell/browser-window.ts";
import { createRequestHandler } from "../shell/page-requests.ts";
import { selfCheck } from "../shell/self-check.ts";
import type { ShellWindow } from "../shell/shell-window.ts";
import { freePort } from "./free-port.ts";

/**
 * Offers the ways in which a page can open or leave for another address: a link to a new window, a
 * link in the same window, and a form.
 */
const PAGE = `<!doctype html><title>A page</title>
  <a id="new" target="_blank" href="https://trusted.example/new">new</a>
  <a id="away" href="https://trusted.example/away">away</a>
  <form target="_blank" action="https://trusted.example/form"><button>send</button></form>`;

/** Serves the small page and returns its port. */
async function servePage(): Promise<number> {
  // Answers each path with the same page, so a navigation that got through would show in the
  // address, not in an error.
  const server = createServer((_, response) => {
    response.setHeader("content-type", "text/html");
    response.end(PAGE);
  });
  // Port 0 lets the system pick a free one, which is only known once the server listens.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  onTestFinished(() => {
    // Connections that the browser keeps open would otherwise delay the end of the server.
    server.closeAllConnections();
    server.close();
  });
  return (server.address() as AddressInfo).port;
}

/** Opens a hidden window for the page at a port. External links are only recorded. */
async function openWindow(port: number) {
  const folder = mkdtempSync(join(tmpdir(), "kalvion-window-"));
  const links: unknown[] = [];
  // `push` returns the new length, so this reports success for each link, as opening it in a
  // browser would.
  const note = (link: unknown) => links.push(link) > 0;
  const handleRequest = createRequestHandler(note);
  // Declared separately because `onRequest` refers to the window that is still being opened. A
  // request that arrives early waits for it.
  let opening: Promise<ShellWindow> | undefined;
  opening = openBrowserWindow(port, {
    folder,
    isHidden: true,
    onRequest: async (request) => handleRequest(request, await opening),
    onNewWindow: note,
  });
  const window = await opening;
  onTestFinished(async () => {
    window.close();
    // The folder can only be removed once the browser has stopped using it.
    await window.closed;
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  });
  return { window, links };
}

test("a page can use the shell's functions, but can't navigate away from the game", async () => {
  const { window, links } = await openWindow(await servePage());
  await window.loaded;

  expect(await window.run("virizaShell.getWindowState()")).toEqual({ fullscreen: false, resizable: true });
  // The argument counts by its truthiness: an empty string and a missing argument turn the setting
  // off, and even 'no' turns it on.
  expect(await window.run("virizaShell.setResizable('')")).toBe(false);
  expect(await window.run("virizaShell.setFullscreen('no')")).toBe(true);
  expect(await window.run("virizaShell.setFullscreen()")).toBe(false);
  // The page can neither replace nor delete the shell's object, nor swap one of its functions.
  expect(
    await window.run(
      "window.virizaShell = 1; delete window.virizaShell; virizaShell.quitApp = 1; typeof virizaShell.quitApp",
    ),
  ).toBe("function");
  // A frame within the page gets neither the shell's object nor the function beneath it.
  expect(
    await window.run(
      "document.body.append(document.createElement('iframe')); [typeof frames[0].virizaShell, typeof frames[0].kalvionRequest]",
    ),
  ).toEqual(["undefined", "undefined"]);

  await window.run("document.getElementById('new').click()");
  await window.run("open('https://trusted.example/open')");
  await window.run("document.querySelector('button').click()");
  // Links arrive asynchronously but in the order of the clicks. The form has no named fields, so
  // its address ends in a bare question mark.
  await expect.poll(() => links).toEqual(["new", "open", "form?"].map((path) => `https://trusted.example/${path}`));
  for (const way of ["document.getElementById('away').click()", "location = 'about:blank'", "location = '/other'"]) {
    // Gives a navigation 300 ms to happen. If one did, the check of the address below would fail.
    await window.run(`${way}; new Promise((resolve) => setTimeout(resolve, 300))`);
  }
  expect(await window.run("[location.href, document.title]")).toEqual(["http://kalvion.localhost/", "A page"]);

  await window.run("virizaShell.quitApp()");
  await window.closed;
});

// In the second case nothing listens on the port, so the failure has to come from loading, not
// from the checks of the game.
test.each([
  ["a page that is not the game", servePage, "Not passed: gameInitialized"],
  ["a page that does not load", freePort, "VIRIZA_SMOKE_LOAD_ERROR ConnectionRefused: http://kalvion.localhost/"],
])("%s fails the self-check", async (_, serve, complaint) => {
  // Keeps the expected complaints out of the test output and records them for the check below.
  const errors = vi.spyOn(console, "error").mockImplementation(() => {});
  onTestFinished(() => errors.mockRestore());
  const { window } = await openWindow(await serve());
  expect(await selfCheck(window, 0)).toBe(1);
  expect(errors.mock.calls.join("\n")).toContain(complaint);
});
