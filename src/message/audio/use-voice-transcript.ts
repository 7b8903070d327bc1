import { useEffect, useState } from 'react';
import { messageOf } from '../../core/api/api-errors';
import { getMessageContext } from '../../core/api/message-pages';
import type { Message } from '../../core/records/message';
import { findChat } from '../../core/stores/chat-store';
import { findChatOfMessage } from '../message-chat';
import { readVoiceTranscript, resolveVoiceAudioUrl, shownTranscripts, storeVoiceTranscript } from './voice-transcript';

const TIME_LIMIT_MS = 60_000;
const NOT_RECOGNISED = 'Не удалось распознать речь';

/** The transcript of a voice message. The first `toggle` asks the service for it, unless it is already known. */
export function useVoiceTranscript(msg: Message, chatId: string | undefined) {
  const [recognised, setRecognised] = useState(() => readVoiceTranscript(msg));
  const [error, setError] = useState('');
  const [isRecognising, setIsRecognising] = useState(false);
  const [isOpen, setIsOpen] = useState(false);
  const transcript = msg.attachments?.[0]?.transcription?.trim() || recognised;

  useEffect(() => {
    if (!isOpen || !transcript) return;
    shownTranscripts.set(msg.id, transcript);
    return () => void shownTranscripts.delete(msg.id);
  }, [msg.id, isOpen, transcript]);

  const recognise = async () => {
    const limit = AbortSignal.timeout(TIME_LIMIT_MS);
    setIsRecognising(true);
    setError('');
    try {
      const { transcribeVoice } = await import('../../upload/voice-api');
      const address = await resolveVoiceAudioUrl(msg, chatId ? () => reloadMessage(msg, chatId) : undefined);
      const text = await transcribeVoice(address, 'ru-RU', { signal: limit });
      setRecognised(text);
      if (!text) setError(NOT_RECOGNISED);
      else if (!isSecret(msg, chatId)) storeVoiceTranscript(msg, text);
    } catch (failure) {
      const isLate = limit.aborted;
      setError(
        isLate ? 'Распознавание заняло слишком много времени. Попробуйте ещё раз.' : messageOf(failure, NOT_RECOGNISED),
      );
    } finally {
      setIsRecognising(false);
    }
  };

  const toggle = () => {
    setIsOpen(!isOpen);
    if (!isOpen && !transcript && !isRecognising) void recognise();
  };
  return { transcript, error, isRecognising, isOpen, toggle };
}

/** Transcripts of secret chats must not be stored unencrypted. */
const isSecret = (msg: Message, chatId: string | undefined): boolean =>
  (chatId ? findChat(chatId) : findChatOfMessage(msg.id))?.kind === 'secret';

async function reloadMessage({ id, topicId }: Message, chatId: string): Promise<Message | undefined> {
  const { messages } = await getMessageContext(chatId, id, { topicId });
  return messages.find((message) => message.id === id);
}
