/*
 * The part of the self-check that runs in the page. An error in a step is stored in that step's part of the report, and
 * the next step goes on. The game's own names are those that it has on the window.
 */
globalThis.pageChecks = (() => {
  const $ = (id) => document.getElementById(id);
  // The second argument of toggle sets the class outright, so repeated calls are harmless. An
  // element that isn't in the page is skipped.
  const show = (id, isShown) => $(id)?.classList.toggle("hidden", !isShown);
  // Anything can be thrown, also a plain text or null, so a value without a message is turned into
  // text itself.
  const messageOf = (error) => String(error?.message ?? error);

  /** Returns the result of a step, or that of `onError` if it throws. */
  const attempt = (step, onError) => {
    // Catches only what the step throws while it runs. A promise that the step returns goes to the
    // caller as it is, and its later rejection doesn't reach `onError`.
    try {
      return step();
    } catch (error) {
      return onError(messageOf(error));
    }
  };
  // Has the shape of a layer's own report, so the pass rules can read `passed` without knowing
  // that the layer threw or was missing.
  const failed = (error) => ({ passed: false, errors: [error] });

  /** Whether every ship has a different hull. */
  function checkShips() {
    // Two hulls count as equal if their vertex totals and sizes to four decimals agree. 1200
    // vertices and a size of 2, 1 and 3 give "1200:2.0000:1.0000:3.0000".
    const signatureOf = ({ id }) => {
      const parts = [...(VirizaShipModels.shipTemplate(id)?.parts.values() ?? [])];
      const vertices = parts.reduce((sum, { geometry }) => sum + geometry.attributes.position.count, 0);
      // The id keeps missing ships apart from each other: with one of 9 ships missing, `loaded` is
      // 8 but `distinct` still 9. That is why both counts are reported.
      if (vertices === 0) return `${id}:missing`;
      return [vertices, ...VirizaShipModels.shipTemplate(id).size.map((side) => side.toFixed(4))].join(":");
    };
    const signatures = HEROES.map(signatureOf);
    return {
      loaded: signatures.filter((signature) => !signature.endsWith(":missing")).length,
      distinct: new Set(signatures).size,
      expected: HEROES.length,
      signatures,
    };
  }

  /** Whether a pilot's name is shown as text, even if it contains HTML. */
  function isScoreboardSafe() {
    const name = '<img src="x" onerror="document.title = 1">';
    const weapon = "<b>Pulse</b>";
    scoreboardPlayers = [{ name, weapon, score: 1, sector: 1, wave: 1, status: "invalid class" }];
    renderScoreboard();
    const list = $("scoreboardList");
    // The list may use bold text of its own, so a `b` element counts only if it holds the weapon's
    // name. An `img` in the list fails in any case.
    const isEscaped = ![...list.querySelectorAll("img, b")].some(
      (part) => part.matches("img") || part.textContent === "Pulse",
    );
    return isEscaped && list.textContent.includes(name);
  }

  /** The last wave's boss must spawn once the wave's goals are reached, not before, and must stay the same object. */
  function checkBoss(gate) {
    // The plan and the enemies must belong to the last wave, so the wave is prepared before either
    // is read.
    waveIndex = WAVES_PER_LEVEL;
    prepareWave();
    const { regularTarget, enemyTarget } = getWavePlan();
    // Must run while the kill counters are still below their targets. The return value and the
    // enemy list are both checked, so a boss that was added without being returned is noticed too.
    gate.earlyBlocked = !spawnSectorBossNow() && !enemies.some((enemy) => enemy.isBoss);
    waveVirizaAirKills = regularTarget;
    waveEnemyKills = enemyTarget;
    const boss = spawnSectorBossNow();
    gate.spawned = Boolean(boss?.isBoss);
    // If no boss came, this line throws. `gate` is filled in place, so the results up to here are
    // kept, and the later ones stay false. The floor of 1 keeps a weak boss alive: 100 becomes 75,
    // but 10 becomes 1.
    boss.health = Math.max(1, boss.health - 25);
    const { health } = boss;
    // Copied because the mesh goes on using its own vector; comparing that with itself would
    // always give a distance of 0.
    const place = boss.mesh.position.clone();
    // The second call must hand back the damaged boss. A new object, or the same one with its
    // health restored, fails.
    gate.damagePersists = spawnSectorBossNow() === boss && boss.health === health;
    gate.positionStable = boss.mesh.position.distanceTo(place) < 0.001;
  }

  // Writes each result into `input` as soon as it is known, so an error halfway keeps the earlier
  // ones. Returns the controls' own report, which is judged separately.
  function checkControls(input) {
    const controls = window.VirizaControlsV107;
    if (!controls) throw new Error("missing-controls-authority");
    controls.setBinding("dash", "KeyX");
    const isRemapped = controls.getBindings().dash === "KeyX";
    controls.resetBindings();
    // Needs both halves: the new key was taken, and the reset brought back Space.
    input.remap = isRemapped && controls.getBindings().dash === "Space";

    show("welcomeScreen", false);
    closeMenu();
    rewardPause = false;
    // The event bubbles, so listeners on the document or the window get it as well as those on the
    // canvas.
    const press = (kind) =>
      document
        .querySelector(".game-canvas")
        .dispatchEvent(new KeyboardEvent(kind, { code: "KeyW", key: "w", bubbles: true }));
    window.dispatchEvent(new Event("focus"));
    press("keydown");
    input.movement = keys.w === true;
    // W is still held here. Losing the focus must release it and open the pausing menu, so the
    // result is read before the keyup, which could release the key by itself.
    window.dispatchEvent(new Event("blur"));
    input.blurPause = !keys.w && menuOpen && menuPauseActive;
    press("keyup");
    if (menuOpen) toggleMenu();

    const aims = (action, mode) => controls.trigger(action) === true && controls.getState().targetMode === mode;
    input.targetCycle = aims("cycleTarget", "manual");
    input.targetClear = aims("clearTarget", "clear");

    // Without an enemy that has a finite shot time, the difference below is NaN, and `timerShift`
    // is false.
    const enemy = enemies.find(({ nextShotAt }) => Number.isFinite(nextShotAt));
    const before = [waveStartedAt, enemy?.nextShotAt];
    shiftRunTimersAfterPause(250);
    input.timerShift = waveStartedAt - before[0] === 250 && enemy?.nextShotAt - before[1] === 250;

    toggleMenu();
    openControls();
    const wasOpen = $("virizaV107ControlsPanel")?.checkVisibility();
    controls.handleEscape();
    // Escape must close only the panel on top. If the menu closes with it, or the panel was never
    // visible, this fails.
    input.overlayEscape = Boolean(wasOpen) && !$("virizaV107ControlsPanel").checkVisibility() && menuOpen;
    if (menuOpen) toggleMenu();
    return controls.assert();
  }

  function openControls() {
    virizaMenuV2.open("settings");
    $("virizaV107ControlsButton").click();
  }

  /** Runs all checks that don't depend on the window's size. Signs in as a guest on the way. */
  async function run() {
    // Taken before the guest signs in, because the rule for this report wants the welcome screen
    // visible and the menu hidden.
    const startupModalReport = attempt(
      () => virizaStartupModalFixV43(),
      (error) => ({ version: "", overlap: true, error }),
    );
    const shipModels = attempt(checkShips, (error) => ({ loaded: 0, distinct: 0, expected: 0, signatures: [], error }));
    const balanceReport = attempt(() => window.VirizaBalanceV105?.assert() ?? null, failed);

    let runStartError = "";
    let runIncrement = null;
    let presentationReport = null;
    let controlsReport = null;
    // Starts with failures: if signing in or starting the game throws, the checks below are
    // skipped, and these values go into the report.
    const bossGate = { earlyBlocked: false, spawned: false, damagePersists: false, positionStable: false, error: "" };
    const controlsInput = {
      remap: false,
      movement: false,
      blurPause: false,
      targetCycle: false,
      targetClear: false,
      overlayEscape: false,
      timerShift: false,
      error: "",
    };
    let scoreboardError = "";
    let scoreboardSafe = false;
    try {
      if (!(await virizaOnlineProfile.guest()))
        throw new Error($("dvLoginStatus").textContent || "No guest could sign in.");
      openMenu();
      scoreboardSafe = attempt(isScoreboardSafe, (error) => {
        scoreboardError = error;
        return false;
      });
      // The total may include earlier runs, so only the difference counts: 7 before and 8 after
      // give 1. A start that counts twice gives 2 and doesn't pass.
      const before = progress.totalRunsStarted;
      await startGame();
      runIncrement = progress.totalRunsStarted - before;
      attempt(
        () => checkBoss(bossGate),
        (error) => {
          bossGate.error = error;
        },
      );
      presentationReport = attempt(() => window.VirizaPresentationV106?.assert() ?? null, failed);
      controlsReport = attempt(
        () => checkControls(controlsInput),
        (error) => {
          controlsInput.error = error;
          return failed(error);
        },
      );
      gameRunning = false;
    } catch (error) {
      runStartError = messageOf(error);
    }

    return {
      gameInitialized: window.__virizaGameInitialized === true,
      v40: window.__virizaV40BossUiRework,
      v41: window.__virizaV41VisualUpgrade,
      v42: window.__virizaV42MenuOverlayFix,
      v43: window.__virizaV43StartupModalFix,
      v46: window.__virizaV46CombatShipScale,
      v47: window.__virizaV47ProjectileScale,
      v48: window.__virizaV48OnlineCoop,
      canvas: document.querySelector("canvas") !== null,
      scoreboardSafe,
      scoreboardError,
      runIncrement,
      runStartError,
      balanceReport,
      presentationReport,
      controlsReport,
      controlsInput,
      shipModels,
      visualReport: attempt(
        () => ({
          ...virizaVisualUpgradeV41(),
          active: window.__virizaV41VisualUpgrade === "v41-visual-upgrade",
          cinematicOption: document.querySelector("#virizaQualitySelect [data-value=cinematic]") !== null,
          damageOverlay: $("virizaV41DamageOverlay") !== null,
          bossOverlay: $("virizaV41BossOverlay") !== null,
        }),
        (error) => ({ active: false, error }),
      ),
      menuOverlayReport: attempt(
        () => virizaMenuOverlayFixV42(),
        (error) => ({ version: "", menuClickable: false, error }),
      ),
      expeditionReport: attempt(
        () => virizaSectorExpeditionV45(),
        (error) => ({ version: "", difficulty: "", modules: [], error }),
      ),
      campaignBuilderReport: { version: "", campaignButtonVisible: false, builderApplied: false },
      startupModalReport,
      bossGate,
      status: $("statusDisplay")?.textContent ?? "",
    };
  }

  /** Measures the cockpit's layout with a boss. */
  function presentation() {
    const layer = window.VirizaPresentationV106;
    if (!layer) return failed("missing-presentation");
    gameRunning = menuOpen = rewardPause = false;
    show("menu", false);
    $("virizaV40Hud").classList.remove("v40-hidden");
    // The boss display is switched on by hand after the refresh, so it is part of the measured
    // layout though no run is going on.
    layer.refresh();
    $("virizaV40Boss").classList.add("active");
    return layer.measureViewport();
  }

  /** Measures the layout of the controls panel, opened from the menu. */
  function controls() {
    const layer = window.VirizaControlsV107;
    if (!layer) return failed("missing-controls-viewport");
    gameRunning = rewardPause = menuPauseActive = false;
    show("welcomeScreen", false);
    show("rewardOverlay", false);
    openMenu();
    // A panel left open by an earlier call is closed first, so each size is measured from the same
    // starting point.
    $("virizaV107ControlsPanel")?.close();
    openControls();
    layer.refresh();
    // Measured while the panel is open; the cleanup below closes it and the menu for the next
    // size.
    const report = layer.measureViewport();
    $("virizaV107ControlsPanel")?.close();
    closeMenu();
    layer.refresh();
    return report;
  }

  // The two layout checks are wrapped here so that an error becomes a failed report for one size,
  // and the others can still be measured.
  return { run, presentation: () => attempt(presentation, failed), controls: () => attempt(controls, failed) };
})();
