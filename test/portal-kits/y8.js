/**
 * A mock of the Y8 SDK, for tests and for `npm start y8`. Control it with `portalKit` in the console: `ad` is the result of the
 * next ads ("watched", "closed", "never" or "declined"), `player` is the name of the player who signs in (the sign-in fails
 * if it is empty), and `heard` lists the calls that the game has made.
 */
(() => {
  const heard = [];
  const portalKit = { ad: "watched", adMs: 2000, player: "Nova", heard };
  let user = null;
  let onAuth = () => {};

  function showAd({ type, name, beforeAd, afterAd, beforeReward, adDismissed, adViewed, adBreakDone }) {
    const { ad, adMs } = portalKit;
    heard.push(`${type} ${name}`);
    if (ad === "never") return new Promise(() => {});
    if (ad === "declined") {
      adBreakDone({ breakStatus: "frequencyCapped" });
      return Promise.resolve();
    }
    const play = () => {
      const screen = document.createElement("div");
      screen.textContent = "Here an ad would play.";
      screen.style =
        "position:fixed;inset:0;z-index:2147483647;display:grid;place-items:center;background:#222;color:#fff;font-size:24px";
      document.body.append(screen);
      beforeAd();
      setTimeout(() => {
        screen.remove();
        if (type === "reward") (ad === "watched" ? adViewed : adDismissed)();
        afterAd();
        adBreakDone({ breakStatus: ad === "watched" ? "viewed" : "dismissed" });
      }, adMs);
    };
    if (type === "reward") beforeReward(play);
    else play();
    return Promise.resolve();
  }

  const sdk = {
    init: (...settings) => heard.push(`init ${JSON.stringify(settings)}`),
    onAuth: (react) => {
      onAuth = react;
    },
    showAd,
    getUser: () => user,
    async login() {
      if (!portalKit.player) throw new Error("The player has closed the window.");
      user = { nickname: portalKit.player };
      onAuth(user);
    },
    getAccessToken: () => (user ? `stand-in ${user.nickname}` : null),
  };

  const emitReadyEvent = () => window.dispatchEvent(new Event("y8sdk.ready"));
  globalThis.portalKit = portalKit;
  globalThis.y8 = { emitReadyEvent, sdk: () => sdk };
  emitReadyEvent();
})();
