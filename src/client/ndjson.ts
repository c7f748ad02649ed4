/** Uploads a spreadsheet and reads the server's progress, which arrives as one JSON object per line. */
import { type Infer, number, parse, record, type Schema } from '../text/data/schema';
import { ApiClient } from './apiClient';
import { errorText, isHttpClientError, nonEmptyText } from './errors';

const importProgress = record({ current: number(), total: number() });
export type ImportProgress = Infer<typeof importProgress>;

interface ImportStreamLine {
  type: 'progress' | 'result' | 'error';
  data?: unknown;
  error?: unknown;
}

type ByteStream = ReadableStream<BufferSource>;

function throwIncompleteResponseError(): never {
  throw new Error('Resposta incompleta do servidor.');
}

export async function postNdjson<Result>(
  path: string,
  body: FormData,
  result: Schema<Result>,
  onProgress?: (progress: ImportProgress | null) => void,
): Promise<Result> {
  const response = await postForResponseStream(path, body);
  if (!String(response.headers['content-type']).includes('application/x-ndjson')) {
    const whole = await new Response(response.data).json().catch(throwIncompleteResponseError);
    return parse(result, whole?.data ?? whole) ?? throwIncompleteResponseError();
  }

  let sent: unknown;
  for await (const line of readLines(response.data)) {
    const message = parseStreamLine(line);
    if (message?.type === 'progress') onProgress?.(parse(importProgress, message.data) ?? null);
    if (message?.type === 'result') sent = message.data;
    if (message?.type === 'error') throw new Error(nonEmptyText(message.error));
  }
  return parse(result, sent) ?? throwIncompleteResponseError();
}

async function postForResponseStream(path: string, body: FormData) {
  try {
    return await ApiClient.post<ByteStream>(path, body, {
      // `XMLHttpRequest` would return the response only once it is complete
      adapter: 'fetch',
      responseType: 'stream',
      headers: { Accept: 'application/x-ndjson, application/json' },
    });
  } catch (failure) {
    if (!isHttpClientError(failure) || !failure.response) throw failure;
    const { data: refusal } = failure.response;
    throw new Error(
      nonEmptyText(refusal?.error?.message) ?? nonEmptyText(refusal?.message) ?? errorText(failure),
    );
  }
}

/** Ends without an error if the connection breaks: the caller notices that the result is missing. */
async function* readLines(stream: ByteStream): AsyncGenerator<string> {
  const reader = stream.pipeThrough(new TextDecoderStream()).getReader();
  let rest = '';
  for (;;) {
    const { done, value = '' } = await reader.read().catch(() => ({ done: true, value: '' }));
    const lines = (rest + value).split('\n');
    rest = done ? '' : (lines.pop() ?? '');
    yield* lines.filter((line) => line.trim() !== '');
    if (done) return;
  }
}

function parseStreamLine(line: string): ImportStreamLine | null {
  try {
    return JSON.parse(line);
  } catch {
    // ignores a line that was cut off: if it contained the result, the caller notices that
    return line.trimEnd().endsWith('}') ? throwIncompleteResponseError() : null;
  }
}
