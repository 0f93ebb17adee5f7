// Whether this process still takes new work: false from the first signal to stop until its end.

let draining = false;

export function beginDraining(): void {
  draining = true;
}

export function isDraining(): boolean {
  return draining;
}
