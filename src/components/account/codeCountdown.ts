import { onUnmounted, ref } from 'vue'

/** The seconds until another code may be asked for; 0 while one may. */
export function useCodeCountdown() {
  const left = ref(0)
  let timer = 0

  function stop() {
    clearInterval(timer)
    left.value = 0
  }
  function start() {
    stop()
    left.value = 60
    timer = window.setInterval(() => {
      if (--left.value <= 0) stop()
    }, 1000)
  }
  onUnmounted(stop)
  return { left, start, stop }
}
