import { expect, test } from "vitest";
import type { Project } from "../../../../shared/types/project.ts";
import { withPlan, withPremiseBack } from "./replacedPremises.ts";

test("whatever a person wrote comes back, the newest first, and the plan that gave way last", () => {
  let work = { premise: "自己写的" } as Project;
  const apply = (fields: object) => {
    work = { ...work, ...fields };
  };
  const takeBack = () => {
    apply(withPremiseBack(work));
    return work.premise;
  };
  for (const plan of ["方案一", "方案二"]) apply(withPlan(work, plan));
  expect(work).toMatchObject({ premise: "方案二", replacedPremises: { kept: ["自己写的"] } });
  apply({ premise: "方案二，改过" });
  apply(withPlan(work, "方案三"));
  expect([takeBack(), takeBack(), takeBack()]).toEqual(["方案二，改过", "自己写的", "方案三"]);
  expect(() => withPremiseBack({ premise: "自己写的" })).toThrow("已经不在了");
});
