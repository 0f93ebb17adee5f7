// Runs before the first paint: who works in the dark is not blinded by a white page.
try {
  const { mode } = JSON.parse(localStorage.getItem("accounting.theme.v4") ?? "{}");
  if (mode) document.documentElement.style.colorScheme = mode;
} catch {
  // Without storage the system's own choice holds.
}
