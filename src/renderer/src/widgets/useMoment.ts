import { useEffect, useState } from "react";

/** A mark that goes by itself after so long. */
export function useMoment(lengthMs: number): [isOn: boolean, set: (isOn: boolean) => void] {
  const [isOn, setIsOn] = useState(false);
  useEffect(() => {
    if (!isOn) return;
    const timer = setTimeout(() => setIsOn(false), lengthMs);
    return () => clearTimeout(timer);
  }, [isOn, lengthMs]);
  return [isOn, setIsOn];
}
