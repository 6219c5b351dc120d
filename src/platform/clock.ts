const deviceClock = () => Date.now();
let readClock = deviceClock;

/** The one source of the current time: everything that depends on today can be tested on any day. */
export function currentTime(): Date {
  return new Date(readClock());
}

/** For tests: another clock, or none to return to the device's. */
export function replaceClock(read: () => number = deviceClock): void {
  readClock = read;
}
