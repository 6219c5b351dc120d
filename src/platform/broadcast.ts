interface TabChannel {
  /** Reaches the other tabs, never this one. */
  post(message: object): void;
  /** Every message, as it came: its shape is the listener's to check. Returns the removal. */
  listen(listener: (message: unknown) => void): () => void;
}

const channels = new Map<string, TabChannel>();

/** The channel of that name between the tabs, one for each page. A browser without channels sends and hears nothing. */
export function tabChannel(name: string): TabChannel {
  const channel = channels.get(name) ?? openChannel(name);
  channels.set(name, channel);
  return channel;
}

function openChannel(name: string): TabChannel {
  try {
    const channel = new BroadcastChannel(name);
    return {
      post: (message) => channel.postMessage(message),
      listen(listener) {
        const hear = (event: MessageEvent<unknown>) => listener(event.data);
        channel.addEventListener("message", hear);
        return () => channel.removeEventListener("message", hear);
      },
    };
  } catch {
    return { post: () => {}, listen: () => () => {} };
  }
}
