/** For the page: notes in `waits`, for each key and click, how long it takes until the frame that answers it is painted. */
export function watchInput(): void {
  const waits: number[] = [];
  Object.assign(window, { waits });
  for (const type of ['keydown', 'pointerup']) {
    addEventListener(
      type,
      ({ timeStamp }) =>
        requestAnimationFrame(() => {
          const note = () => waits.push(performance.now() - timeStamp);
          // begins once the frame has been painted, before whatever else the page has still to do
          scheduler.postTask(note, { priority: 'user-blocking' });
        }),
      { capture: true },
    );
  }
}
