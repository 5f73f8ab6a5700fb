import tls from "node:tls";
import { Worker } from "node:worker_threads";

/** What newer runtimes have and the oldest one that we run on hasn't. */
interface CertificateStore {
  getCACertificates(type: "default" | "system"): string[];
  setDefaultCACertificates(certificates: string[]): void;
}

const READ = `require("node:worker_threads").parentPort.postMessage(
  require("node:tls").getCACertificates("system"))`;

/**
 * Trusts what the system trusts: companies and virus scanners put certificates of their own there.
 * Reading them takes long enough to be done beside the core.
 */
export function trustSystemCertificates(): void {
  const { getCACertificates, setDefaultCACertificates } = tls as Partial<CertificateStore>;
  if (!getCACertificates || !setDefaultCACertificates) return;
  const reader = new Worker(READ, { eval: true });
  reader.unref();
  reader.once("message", (certificates: string[]) => {
    setDefaultCACertificates([...new Set([...getCACertificates("default"), ...certificates])]);
  });
  reader.once("error", (error) => console.error("[certificates]", error));
}
