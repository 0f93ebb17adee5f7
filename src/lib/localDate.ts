// Today, as the device's calendar says, in the form "YYYY-MM-DD" that dates have everywhere.

export function localDate(): string {
  return localDateAfterDays(0);
}

export function localDateAfterDays(days: number): string {
  const date = new Date();
  date.setDate(date.getDate() + days);
  const part = (value: number) => String(value).padStart(2, "0");
  return `${date.getFullYear()}-${part(date.getMonth() + 1)}-${part(date.getDate())}`;
}
