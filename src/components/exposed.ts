/** What a component with type parameters exposes. For all others there is `InstanceType<typeof Component>`. */
export type Exposed<Component> = Component extends (props: never, context: never, expose: (exposed: infer E) => void) => unknown ? E : never
