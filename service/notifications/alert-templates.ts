/** The templates for alerts, in the order in which they are offered. */
export const ALERT_TEMPLATES = [
  {
    id: 'help',
    title: 'Нужна помощь',
    description: 'Я в опасности или не справляюсь. Приезжай или пришли кого-нибудь, кто рядом.',
  },
  {
    id: 'health',
    title: 'Мне плохо',
    description: 'Плохо себя чувствую. Свяжись со мной, а если не отвечу, приезжай.',
  },
  { id: 'call', title: 'Срочно перезвони', description: 'Случилось важное. Перезвони мне, как только увидишь это.' },
  { id: 'home', title: 'Не могу попасть домой', description: 'Стою у двери и не могу войти. Нужны ключи или помощь.' },
] as const;
