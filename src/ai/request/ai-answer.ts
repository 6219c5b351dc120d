import { z } from "zod/mini";

/** An answer without a text is an empty one, which its reader refuses. */
export const aiAnswer = z.object({ text: z.catch(z.string(), "") });
