/** Sends a spreadsheet and follows the server's progress through it, which comes as one JSON object a line. */
import { ApiClient } from './apiClient';
import { errorText, isHttpClientError, sentenceIn } from './errors';

type ImportStreamLine<Progress, Result> =
  { type: 'progress'; data: Progress } | { type: 'result'; data: Result } | { type: 'error'; error: string };

type ByteStream = ReadableStream<BufferSource>;

function failIncomplete(): never {
  throw new Error('Resposta incompleta do servidor.');
}

export async function postNdjson<Result, Progress = { current: number; total: number }>(
  path: string,
  body: FormData,
  onProgress?: (progress: Progress) => void,
): Promise<Result> {
  const answer = await openStream(path, body);
  if (!String(answer.headers['content-type']).includes('application/x-ndjson')) {
    const whole = await new Response(answer.data).json().catch(failIncomplete);
    return whole?.data ?? whole;
  }

  let result: Result | undefined;
  for await (const line of readLines(answer.data)) {
    const message = parseLine<Progress, Result>(line);
    if (message?.type === 'progress') onProgress?.(message.data);
    if (message?.type === 'result') result = message.data;
    if (message?.type === 'error') throw new Error(sentenceIn(message.error));
  }
  if (result === undefined) failIncomplete();
  return result;
}

async function openStream(path: string, body: FormData) {
  try {
    return await ApiClient.post<ByteStream>(path, body, {
      // the browser's other transport hands an answer over only when it is complete
      adapter: 'fetch',
      responseType: 'stream',
      headers: { Accept: 'application/x-ndjson, application/json' },
    });
  } catch (failure) {
    if (!isHttpClientError(failure) || !failure.response) throw failure;
    const { data: refusal } = failure.response;
    throw new Error(
      sentenceIn(refusal?.error?.message) ?? sentenceIn(refusal?.message) ?? errorText(failure),
    );
  }
}

/** A connection that breaks ends the lines as well: whether the result was among them shows at the end. */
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

function parseLine<Progress, Result>(line: string): ImportStreamLine<Progress, Result> | null {
  try {
    return JSON.parse(line);
  } catch {
    // a line that was cut off says nothing; if it was the result, its absence is noticed at the end
    return line.trimEnd().endsWith('}') ? failIncomplete() : null;
  }
}
