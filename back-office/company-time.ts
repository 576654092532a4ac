// The clock of a container is in UTC, but the phones aren't: there, the company's days follow the time zone
// of its own town. To be imported before the company's records are made.
if (Intl.DateTimeFormat().resolvedOptions().timeZone === "UTC") process.env.TZ = "Asia/Amman"
