/**
 * Saves a change of a record that the service takes only as a whole. The page may know an old record, so the change is
 * made to the latest one: otherwise it would undo what other devices have saved since.
 *
 * `change` sets values and never toggles them. Fails and sends nothing if the latest record cannot be read.
 */
export async function saveOver<Latest, Sent, Saved>(
  read: () => Promise<Latest>,
  change: (latest: Latest) => Sent,
  write: (record: Sent) => Promise<Saved>,
): Promise<Saved> {
  return write(change(await read()));
}
