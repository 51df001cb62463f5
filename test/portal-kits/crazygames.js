/**
 * A mock of the CrazyGames SDK, for tests and for `npm start crazygames`. Control it with `portalKit` in the console: `ad` is
 * the result of the next ads ("watched", "closed", "never", or an error code), `mute(true)` mutes the game, `signIn("Ace")`
 * changes the player, and `heard` lists the calls that the game has made.
 */
(() => {
  const heard = [];
  const settings = { muteAudio: false };
  const listeners = { settings: [], player: [] };
  const note =
    (name) =>
    (...values) =>
      heard.push([name, ...values.map((value) => JSON.stringify(value))].join(" "));
  /** Each player has their own storage, which survives reloads. */
  const keyOf = (key) => `portal ${localStorage.getItem("portal player") ?? ""} ${key}`;

  const portalKit = {
    ad: "watched",
    adMs: 2000,
    heard,
    mute(isMuted) {
      settings.muteAudio = isMuted;
      for (const react of listeners.settings) react(settings);
    },
    signIn(player) {
      localStorage.setItem("portal player", player);
      for (const react of listeners.player) react();
    },
  };

  function requestAd(type, { adStarted, adFinished, adError }) {
    const { ad, adMs } = portalKit;
    heard.push(`ad ${type}`);
    if (ad === "never") return;
    if (ad !== "watched" && ad !== "closed") {
      setTimeout(() => adError({ code: ad }));
      return;
    }
    const screen = document.createElement("div");
    screen.textContent = "Here an ad would play.";
    screen.style =
      "position:fixed;inset:0;z-index:2147483647;display:grid;place-items:center;background:#222;color:#fff;font-size:24px";
    document.body.append(screen);
    adStarted();
    setTimeout(() => {
      screen.remove();
      if (ad === "watched") adFinished();
      else adError({ code: "closed" });
    }, adMs);
  }

  globalThis.portalKit = portalKit;
  globalThis.CrazyGames = {
    SDK: {
      environment: "local",
      init: async () => note("init")(),
      game: {
        settings,
        addSettingsChangeListener: (react) => listeners.settings.push(react),
        ...Object.fromEntries(
          [
            "loadingStop",
            "gameplayStart",
            "gameplayStop",
            "setGameContext",
            "clearGameContext",
            "happytime",
            "reportGameCompletedPercentage",
          ].map((name) => [name, note(name)]),
        ),
      },
      ad: { requestAd },
      data: {
        getItem: (key) => localStorage.getItem(keyOf(key)),
        setItem: (key, text) => localStorage.setItem(keyOf(key), text),
        removeItem: (key) => localStorage.removeItem(keyOf(key)),
      },
      user: { addAuthListener: (react) => listeners.player.push(react) },
    },
  };
})();
