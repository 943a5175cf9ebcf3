import { mergeLog, transaction } from './db.ts'
import { remindOfRenewals } from './matters/court/preservations.ts'
import { now } from './people/accounts.ts'
import { remindOfItems } from './schedule/reminders.ts'

const MINUTE = 60_000

/** What comes with its hour: each finds by itself what is due, also after a pause of the server. */
const tasks = [
  () => transaction(remindOfItems),
  // What is due on a day is told in the morning, not at midnight.
  () => now().slice(11) >= '09:00' && transaction(remindOfRenewals),
  mergeLog,
]

/** Each task is done as a whole or not at all, and none keeps the others from theirs. */
function doWhatIsDue() {
  for (const task of tasks) {
    try {
      task()
    } catch (error) {
      console.error(error)
    }
  }
}

export function startClock() {
  doWhatIsDue()
  setInterval(doWhatIsDue, MINUTE).unref()
}
