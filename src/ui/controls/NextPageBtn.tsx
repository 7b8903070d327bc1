import { Btn } from './Btn';
import { Notice } from './Notice';

interface NextPageBtnProps {
  /** A query that brings its list page by page. */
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

/** Stands below a list until its last page is there. A page that fails can be asked for again. */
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
