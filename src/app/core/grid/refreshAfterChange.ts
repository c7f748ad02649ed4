import { showFailure } from '../widgets/notices/notice';

/** How a mutation ends that changes what lists show: `useMutation({ mutationFn, ...refreshAfterChange(refresh) })`. */
export function refreshAfterChange(refresh: () => Promise<unknown>) {
  return {
    onSuccess: refresh,
    onError: (failure: unknown) => {
      showFailure(failure);
      // when only the answer got lost, the change has been made all the same
      refresh();
    },
  };
}
