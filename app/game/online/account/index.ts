/** Importing this registers the account's modules, one a line. */
import "./guest-reminders";
import "./play-permission";
import "./service";
