/**
 * Services that the game already asks for and that are still to be built, with
 * no more than it asks of them. The module that publishes one states its whole
 * type, and the entry here leaves.
 */
declare module "./services" {
  interface Services {
    /** Which Apple device this is. */
    virizaApple: { ios: boolean; ipad: boolean; macSafari: boolean; standalone: boolean };
  }
}

export {};
