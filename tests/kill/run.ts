// npx tsx tests/kill/run.ts [rounds]
import { killTrial } from "./trial.ts";

const rounds = Number(process.argv[2] ?? 500);
await killTrial(rounds);
console.log(`The core was killed ${rounds} times and lost nothing.`);
