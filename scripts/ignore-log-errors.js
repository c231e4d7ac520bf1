/** What is said may reach nobody, as the terminal was closed or the disk of the log is full. That is no reason to end. */
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {})
