/** For the page: notes in `letters`, for each key, how long it takes until the frame with its letter has been painted. */
export function watchLetters(): void {
  const letters: number[] = [];
  Object.assign(window, { letters });
  addEventListener(
    'keydown',
    ({ timeStamp }) =>
      requestAnimationFrame(() => {
        const shown = new MessageChannel();
        // its message arrives once the frame has been painted
        shown.port1.onmessage = () => letters.push(performance.now() - timeStamp);
        shown.port2.postMessage(null);
      }),
    { capture: true },
  );
}
