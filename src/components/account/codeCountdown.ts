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
    secondsLeft.value = 60
    timer = window.setInterval(() => {
      if (--secondsLeft.value <= 0) stop()
    }, 1000)
  }
  onUnmounted(stop)
  return { secondsLeft, start, stop }
}
