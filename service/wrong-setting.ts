/** A setting that the service can't start with. The message names it, and is all that its owner needs to read. */
export class WrongSetting extends Error {}
