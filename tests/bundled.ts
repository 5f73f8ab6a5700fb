import { fileURLToPath } from "node:url";
import { build } from "esbuild";

/** Puts a program of the tests and all that it imports into one file, which Node runs as it is. */
export async function bundled(program: URL, outfile: string): Promise<string> {
  await build({
    entryPoints: [fileURLToPath(program)],
    outfile,
    bundle: true,
    platform: "node",
    format: "esm",
    // Some packages are CommonJS and ask for Node's own modules in its way.
    banner: {
      js: 'import { createRequire } from "node:module"; const require = createRequire(import.meta.url);',
    },
  });
  return outfile;
}
