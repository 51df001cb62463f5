/**
 * Operations that one room calls and another has still to build. Each has the
 * least body that lets the game run; the real `define` takes its place. A room
 * that declares an operation itself deletes it here.
 */
import "./awaited-combat";
import "./awaited-menus";
import "./awaited-run";
import "./awaited-ships";
