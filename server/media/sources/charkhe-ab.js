/** The journey of water as a landscape of 1200 × 900, for the picture and for each moment of the film. */
const LAND = `
  <defs>
    <linearGradient id="sky" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#bfe6f7"/><stop offset="1" stop-color="#f3fbff"/></linearGradient>
    <linearGradient id="sea" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#3fa9cf"/><stop offset="1" stop-color="#1b6f95"/></linearGradient>
  </defs>
  <rect width="1200" height="900" fill="url(#sky)"/>
  <path d="M-20 700 L150 400 L235 500 L350 330 L560 700Z" fill="#8fa3a0"/>
  <path d="M150 400 L108 474 L140 462 L160 486 L185 441Z M350 330 L302 400 L330 392 L352 420 L376 392 L402 424Z" fill="#fff"/>
  <path d="M-20 660 Q200 590 420 645 T760 770 L760 920 L-20 920Z" fill="#8fc07a"/>
  <path d="M-20 760 Q260 690 520 760 T800 850 L800 920 L-20 920Z" fill="#74ab62"/>
  <path d="M640 745 Q900 715 1220 735 L1220 920 L560 920 Q610 800 640 745Z" fill="url(#sea)"/>
  <path id="river" d="M352 560 Q330 620 400 660 T500 740 T640 800" fill="none" stroke="#3fa9cf" stroke-width="26" stroke-linecap="round"/>
  ${[
    [80, 690],
    [130, 715],
    [250, 700],
    [50, 800],
    [150, 780],
    [400, 790],
  ]
    .map(
      ([x, y]) =>
        `<path d="M${x} ${y} v26" stroke="#6b4a2b" stroke-width="9"/><circle cx="${x}" cy="${y - 12}" r="27" fill="#3f8a4c"/>`,
    )
    .join("")}`;

const SUN = `<circle cx="1060" cy="150" r="66" fill="#ffc93c"/>
  ${Array.from({ length: 12 }, (_, ray) => `<path d="M1060 62 v-30" stroke="#ffc93c" stroke-width="11" stroke-linecap="round" transform="rotate(${ray * 30} 1060 150)"/>`).join("")}`;

/** Grows from nothing at `size` 0 and is heavy with water at `weight` 1. */
function cloud(x, y, size, weight) {
  const gray = (light, dark) => Math.round(light + (dark - light) * weight);
  const fill = `rgb(${gray(255, 126)},${gray(255, 145)},${gray(255, 160)})`;
  return `<g transform="translate(${x} ${y}) scale(${size})" fill="${fill}">
    <circle cx="-78" cy="12" r="48"/><circle cx="-24" cy="-24" r="64"/><circle cx="48" cy="-12" r="56"/><circle cx="98" cy="18" r="40"/>
    <rect x="-126" y="-36" width="264" height="96" rx="48"/></g>`;
}

const drop = (x, y, size) =>
  `<path transform="translate(${x} ${y}) scale(${size})" d="M0 -16 C5 -6 10 0 10 6 A10 10 0 0 1 -10 6 C-10 0 -5 -6 0 -16Z" fill="#2b8fbb"/>`;

globalThis.waterScene = { LAND, SUN, cloud, drop };
