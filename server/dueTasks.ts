import { remindOfRenewals } from './matters/court/preservations.ts'
import { remindOfItems } from './schedule/reminders.ts'
import { mergeWriteAheadLog, runInTransaction } from './storage/db.ts'
import { now } from './time.ts'

const MINUTE = 60_000

/** Run every minute. Each task finds what is due by itself, also what became due while the server was down. */
const tasks = [
  () => runInTransaction(remindOfItems),
  // Renewal reminders are sent from 9:00, not at midnight.
  () => now().slice(11) >= '09:00' && runInTransaction(remindOfRenewals),
  mergeWriteAheadLog,
]

/** Runs every task. An error in a task does not stop the others. */
function runDueTasks() {
  for (const task of tasks) {
    try {
      task()
    } catch (error) {
      console.error(error)
    }
  }
}

/** Returns a function that stops them. */
export function startDueTasks() {
  runDueTasks()
  const interval = setInterval(runDueTasks, MINUTE).unref()
  return () => clearInterval(interval)
}
