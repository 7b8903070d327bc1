import { createRoot } from 'react-dom/client';
import './ui/tokens.css';

const container = document.getElementById('app');
if (container) createRoot(container).render(<main />);
