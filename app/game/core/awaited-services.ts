/**
 * Services that the game already asks for and that are still to be built, with
 * no more than it asks of them. The module that publishes one states its whole
 * type, and the entry here leaves.
 */
declare module "./services" {
  interface Services {
    /** The Y8 portal, in its build only. */
    virizaY8: {
      /** Signs in with Y8; a guest's progress comes along. */
      saveGuestProgress(): void;
    };
    /** Which Apple device this is. */
    virizaApple: { ios: boolean; ipad: boolean; macSafari: boolean; standalone: boolean };
    /** Tells the CrazyGames portal, in its build only, that the pilot has something to celebrate. */
    virizaCrazySdkHappy(): void;
  }
}

export {};
