/** Shows on the page why the game can't start. */
export function showStartFailure(reason: string): void {
  for (const id of ["statusDisplay", "dvBootStatus"]) {
    const line = document.getElementById(id);
    if (line) line.textContent = reason;
  }
  document.getElementById("dvBoot")?.classList.add("failed");
}
