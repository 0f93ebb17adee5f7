// The folder in the system's temporary place that holds what the desktop window keeps of pages during development runs.

export const desktopCacheFolder = "kelo-desktop-cache";
