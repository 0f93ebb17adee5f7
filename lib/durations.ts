// Lengths of time as the clock counts them. A company's day can be an hour shorter or longer: see the accounting dates.

export const hourMilliseconds = 3_600_000;
export const dayMilliseconds = 24 * hourMilliseconds;
