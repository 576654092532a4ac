// A machine that lives in UTC, as containers do, isn't where its phones are. There the company's days begin and end as in
// its own town. To be loaded before the company's records are made.
if (Intl.DateTimeFormat().resolvedOptions().timeZone === "UTC") process.env.TZ = "Asia/Amman"
