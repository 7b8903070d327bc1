/** The templates for alerts, in the order in which they are offered. */
export const ALERT_TEMPLATES = [
  {
    id: 'help',
    title: 'Нужна помощь',
    description: 'Я в опасности или не справляюсь. Нужно, чтобы кто-нибудь срочно приехал.',
  },
  {
    id: 'health',
    title: 'Мне плохо',
    description: 'Плохо себя чувствую. Жду звонка, а если не отвечу, нужна помощь на месте.',
  },
  { id: 'call', title: 'Срочно нужен звонок', description: 'Случилось важное. Жду звонка как можно скорее.' },
  { id: 'home', title: 'Не могу попасть домой', description: 'Стою у двери и не могу войти. Нужны ключи или помощь.' },
] as const;
