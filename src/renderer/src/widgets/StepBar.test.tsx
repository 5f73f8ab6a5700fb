import { renderToStaticMarkup } from "react-dom/server";
import { expect, test } from "vitest";
import { StepBar } from "./StepBar.tsx";

const steps = [1, 2, 3].map((id) => ({ id, label: `第 ${id} 步` }));

/** The steps that can be chosen. */
function open(props: { current: number; maxReached?: number }, onSelect?: () => void): number[] {
  const buttons = renderToStaticMarkup(<StepBar steps={steps} onSelect={onSelect} {...props} />)
    .split("<button")
    .slice(1);
  return buttons.flatMap((button, position) => (button.includes("disabled") ? [] : position + 1));
}

test("every step reached can be chosen, except the one shown", () => {
  const select = () => {};
  expect(open({ current: 1 }, select)).toEqual([]);
  expect(open({ current: 1, maxReached: 3 }, select)).toEqual([2, 3]);
  expect(open({ current: 3 }, select)).toEqual([1, 2]);
  expect(open({ current: 1, maxReached: 3 })).toEqual([]);
});
