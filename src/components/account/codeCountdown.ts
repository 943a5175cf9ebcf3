import { onUnmounted, ref } from 'vue'

/** The seconds until another code may be asked for; 0 while one may. */
export function useCodeCountdown() {
  const secondsLeft = ref(0)
  let timer = 0

  function stop() {
    clearInterval(timer)
    secondsLeft.value = 0
  }
  function start() {
    stop()
    // By the clock: a phone leaves out ticks while the user reads the code in another app.
    const end = Date.now() + 60_000
    secondsLeft.value = 60
    timer = window.setInterval(() => {
      secondsLeft.value = Math.round((end - Date.now()) / 1000)
      if (secondsLeft.value <= 0) stop()
    }, 1000)
  }
  onUnmounted(stop)
  return { secondsLeft, start, stop }
}
