import { existsSync } from "node:fs";

const FOLDERS = ["/usr/bin", "/bin", "/usr/sbin", "/sbin"];
/** What installs a package on a Linux system, by the program that does it. */
const TOOLS = {
  apt: "sudo apt install",
  dnf: "sudo dnf install",
  zypper: "sudo zypper install",
  pacman: "sudo pacman -S",
  apk: "sudo apk add",
};

/** The end of a sentence that says what is missing. Such a package has one name on all of them. */
export function installAdvice(linuxPackage: string, isThere = existsSync): string {
  const tool = Object.entries(TOOLS).find(([name]) =>
    FOLDERS.some((folder) => isThere(`${folder}/${name}`)),
  );
  if (!tool) return `请先用系统的软件管理器安装 ${linuxPackage}`;
  return `请先安装，例如运行：${tool[1]} ${linuxPackage}`;
}
