import { expect, test } from "vitest";
import type { Project } from "../../../../shared/types/project.ts";
import { withPlan, withPremiseBack } from "./replacedPremises.ts";

test("whatever a person wrote comes back, first what stood there first", () => {
  let work = { premise: "自己写的" } as Project;
  const apply = (fields: object | null) => {
    work = { ...work, ...fields };
  };
  apply(withPlan(work, "方案一"));
  apply(withPlan(work, "方案二"));
  expect(work).toMatchObject({ premise: "方案二", replacedPremises: { kept: ["自己写的"] } });

  apply({ premise: "方案二，改过" });
  apply(withPlan(work, "方案三"));
  apply(withPremiseBack(work));
  expect(work).toMatchObject({ premise: "自己写的", replacedPremises: { kept: ["方案二，改过"] } });
  apply(withPremiseBack(work));
  expect(work).toMatchObject({ premise: "方案二，改过", replacedPremises: { kept: ["自己写的"] } });
  expect(withPremiseBack({ premise: "自己写的" })).toBeNull();
});
