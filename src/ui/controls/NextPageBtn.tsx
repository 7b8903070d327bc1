import { Btn } from './Btn';
import { Notice } from './Notice';

interface NextPageBtnProps {
  /** A query that loads a list page by page. */
  list: {
    hasNextPage: boolean;
    isFetchingNextPage: boolean;
    isFetchNextPageError: boolean;
    error: unknown;
    fetchNextPage: () => unknown;
  };
  label: string;
  disabled?: boolean;
}

/** Shown below a list until its last page has loaded. After a failure, the button loads the page again. */
export function NextPageBtn({ list, label, disabled }: NextPageBtnProps) {
  const { hasNextPage, isFetchingNextPage, isFetchNextPageError, error, fetchNextPage } = list;
  const load = () => void fetchNextPage();
  if (!hasNextPage) return null;
  if (isFetchNextPageError && !isFetchingNextPage) {
    return <Notice state="failed" title="Не удалось загрузить данные" error={error} onRetry={load} />;
  }
  return (
    <Btn variant="soft" size="sm" disabled={disabled || isFetchingNextPage} onClick={load}>
      {label}
    </Btn>
  );
}
