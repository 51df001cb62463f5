/**
 * Stands in for the Y8 kit, for tests and for trying the build by hand. `portalKit` in the console is the portal's side: `ad`
 * says how the next ads go ("watched", "closed", "never" or "declined"), `player` who signs in, nobody without a name, and
 * `heard` lists what the game has asked for.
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
