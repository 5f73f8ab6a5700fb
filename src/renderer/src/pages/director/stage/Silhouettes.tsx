/*
 * Draws a tree, a door and a person as inline SVG, with no state and no props from outside. Each
 * one hands its shapes to `Figure`, which sets the size, picks the CSS class by name and puts a
 * shadow under them. Colours come from the stylesheet, while SVG paint order decides what covers
 * what, so the order of the elements matters.
 */
import type { ReactNode } from "react";
import { classNames } from "../../../widgets/classNames.ts";
import styles from "./Silhouettes.module.css";

/** The set: flat figures that stand in the world and turn with it. */
export function Silhouettes() {
  return (
    <>
      <Tree />
      <Door />
      <Person />
    </>
  );
}

/**
 * There is no `viewBox`, so path coordinates are pixels of this box: another `width` or `height`
 * crops or adds room but doesn't scale the drawing. The shade is centred on the bottom edge and
 * wider than the box: at width 180 its `rx` is 111.6, which reaches 21.6 past either side.
 */
function Figure({
  name,
  width,
  height,
  children,
}: {
  name: "tree" | "door" | "person";
  width: number;
  height: number;
  children: ReactNode;
}) {
  return (
    <svg
      className={classNames(styles.figure, styles[name])}
      width={width}
      height={height}
      aria-hidden
    >
      <ellipse
        className={styles.shade}
        cx={width / 2}
        cy={height}
        rx={width * 0.62}
        ry={width * 0.07}
      />
      {children}
    </svg>
  );
}

/** Three crowns, each of a few round bushes: x, y, radius. */
const CROWNS = [
  [
    [36, 166, 34],
    [66, 150, 34],
    [30, 138, 26],
  ],
  [
    [140, 168, 33],
    [116, 146, 36],
    [148, 136, 27],
  ],
  [
    [72, 84, 38],
    [108, 70, 40],
    [88, 44, 34],
    [122, 102, 28],
    [58, 108, 26],
    [91, 130, 30],
  ],
] as const;

function Tree() {
  // Each crown is painted twice, moonlit first and dark over it, before the next crown covers
  // both. Circles are keyed by `x`, so two bushes of one crown must not share it.
  return (
    <Figure name="tree" width={180} height={380}>
      <path
        className={styles.wood}
        d="M74 380c8-44 11-92 8-148l-2-92h20l-2 92c-3 56 0 104 10 148zM84 262c-12-30-28-48-50-64l7-9c24 14 42 34 52 56zM96 240c8-30 22-48 42-60l6 9c-18 14-30 34-38 66z"
      />
      {CROWNS.map((bushes) => (
        <g key={bushes[0].join()}>
          {(["moonlit", "dark"] as const).map((side) => (
            <g key={side} className={styles[side]}>
              {bushes.map(([x, y, radius]) => (
                <circle key={x} cx={x} cy={y} r={radius} />
              ))}
            </g>
          ))}
        </g>
      ))}
    </Figure>
  );
}

function Door() {
  // The frame comes last to hide the room's edges: the room spans x 12 to 148, the opening 14 to
  // 146.
  return (
    <Figure name="door" width={160} height={310}>
      <path className={styles.room} d="M12 14h136v296H12z" />
      <path className={styles.leaf} d="M14 16l90 14v274l-90 6z" />
      <path className={styles.carving} d="M28 44l61 9v92l-61-2zM28 166l61 1v112l-61 6z" />
      <path className={styles.light} d="M104 30l8-2v277l-8-1z" />
      <circle className={styles.handle} cx="95" cy="172" r="4" />
      <path className={styles.frame} d="M0 310V6q0-6 6-6h148q6 0 6 6v304h-14V16H14v294z" />
    </Figure>
  );
}

/** Head, coat, arms and legs. */
const PERSON =
  "M37 1c8 0 13 6 13 15 0 7-3 13-7 16v7H31v-7c-4-3-7-9-7-16C24 7 29 1 37 1z" +
  "M30 38h15c10 3 16 8 17 18l-3 52c2 28 5 52 8 76H9c3-24 6-48 8-76l-3-52c1-10 7-15 16-18z" +
  "M14 52c-7 10-10 36-11 64l1 22c1 5 7 5 8 0l1-22 5-34zM62 52c7 10 10 36 11 64l-1 22c-1 5-7 5-8 0l-1-22-5-34z" +
  "M21 182h14l-2 66c0 8-2 13-7 13H12c-3 0-3-4 0-5l9-5zM41 182h14l1 69 8 5c3 1 3 5 0 5H50c-5 0-7-5-7-13z";

function Person() {
  // One outline serves both layers; `back` is painted over `lamplit`.
  return (
    <Figure name="person" width={76} height={262}>
      <path className={styles.lamplit} d={PERSON} />
      <path className={styles.back} d={PERSON} />
    </Figure>
  );
}
