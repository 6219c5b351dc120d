import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import { json } from "node:stream/consumers";

interface ChatRequest {
  messages: { content: string }[];
}

/** A language model on this machine. It says what the journey has told it to, and keeps what it was asked. */
export class StandInModel {
  /** Since the journey began, oldest first. */
  readonly prompts: string[] = [];
  address = "";
  #reply = "";
  readonly #server = createServer((incoming, outgoing) => this.#answer(incoming, outgoing));

  static async open(): Promise<StandInModel> {
    const model = new StandInModel();
    const server = model.#server;
    await new Promise<void>((resolve, reject) =>
      server.once("error", reject).listen(0, "127.0.0.1", resolve),
    );
    const address = server.address();
    if (typeof address !== "object" || !address) throw new Error("The model has no port.");
    model.address = `http://127.0.0.1:${address.port}/v1/chat/completions`;
    return model;
  }

  /** From now on it says this. Until a journey has told it what to say, it is out of order. */
  says(reply: string) {
    this.#reply = reply;
  }

  /** For another journey. */
  renew() {
    this.prompts.length = 0;
    this.#reply = "";
  }

  close() {
    this.#server.close();
    this.#server.closeAllConnections();
  }

  async #answer(incoming: IncomingMessage, outgoing: ServerResponse) {
    const { messages } = (await json(incoming)) as ChatRequest;
    this.prompts.push(...messages.map(({ content }) => content));
    if (!this.#reply) return outgoing.writeHead(500).end();
    outgoing.writeHead(200, { "Content-Type": "text/event-stream" });
    // In pieces, as models write.
    for (const content of this.#reply.split(/(?= )/)) {
      outgoing.write(`data: ${JSON.stringify({ choices: [{ delta: { content } }] })}\n\n`);
    }
    outgoing.end("data: [DONE]\n\n");
  }
}
