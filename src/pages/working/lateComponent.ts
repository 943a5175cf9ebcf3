import { type AsyncComponentLoader, type Component, defineAsyncComponent } from 'vue'

/** A component whose file loads after the page. Without a connection it tries again until the file has come. */
export const lateComponent = <T extends Component>(loader: AsyncComponentLoader<T>) =>
  defineAsyncComponent({ loader, onError: (_error, retry) => void setTimeout(retry, 2000) })
