/*
 * Sorts the files of a message by kind and gives each group its own way of drawing. Photos and
 * videos go into a slider or, when the group id begins with `grid:`, into a grid; the remaining
 * files follow as rows below. A message whose only file is a photo or video skips all this and is
 * drawn as single media. Both album forms open the viewer with the full list of visual files, so
 * their indexes must match that list.
 */
import { use } from 'react';
import type { Attachment, Message } from '../../core/records/message';
import { cn } from '../../ui/cn';
import { isAudioAttachment, isRoundAttachment, isVisualAttachment } from '../media/attachment-kinds';
import { mediaTargetWidthStyle } from '../media/media-geometry';
import { POST_RATIO, PostFrameContext, postFrameStyle } from '../media/post-frame';
import { useShowMediaSizeBadges } from '../media/use-size-badges';
import { AudioRow } from './AudioRow';
import { FileRow } from './FileRow';
import styles from './MediaGroup.module.css';
import { MediaSlider } from './MediaSlider';
import { MediaTile } from './MediaTile';
import type { MessageContentProps } from './MessageContent';
import bodyStyles from './MessageContent.module.css';
import { openInViewer } from './open-viewer';
import { RoundPlayer } from './RoundPlayer';
import { SingleMedia } from './SingleMedia';

/**
 * Also sets which tile carries the count of hidden files: the one at index 3.
 */
const MAX_TILES = 4;
const TILE_RATIO = 4 / 3;

/** All files of one message: first photos and videos, then video notes, music and other files. */
export function MediaGroup({ msg, chatId, mediaSizeBadges }: MessageContentProps) {
  const showSize = useShowMediaSizeBadges(mediaSizeBadges);
  const { visuals, rounds, songs, others } = sortFiles(msg.attachments);
  // Undefined when there are no photos or videos; then neither the slider nor the grid is drawn.
  const [first] = visuals;
  // The lengths must agree, so one photo beside a song does not count as single and the song keeps
  // its row.
  if (first && visuals.length === msg.attachments?.length && !visuals[1]) {
    return <SingleMedia msg={msg} file={first} mediaSizeBadges={showSize} />;
  }
  return (
    <>
      {first && !isGrid(msg) && <MediaSlider msg={msg} files={visuals} showSize={showSize} />}
      {first && isGrid(msg) && <MediaGrid msg={msg} files={visuals} showSize={showSize} />}
      {rounds.length + songs.length + others.length > 0 && (
        <div className={bodyStyles.rows}>
          {rounds.map((file, index) => (
            <RoundPlayer key={index} file={file} showSize={showSize} isSmall />
          ))}
          {songs.map((file, index) => (
            <AudioRow key={index} msg={msg} chatId={chatId} file={file} showSize={showSize} />
          ))}
          {others.map((file, index) => (
            <FileRow key={index} file={file} showSize={showSize} />
          ))}
        </div>
      )}
    </>
  );
}

interface MediaGridProps {
  msg: Message;
  files: Attachment[];
  showSize: boolean;
}

/** Up to four pictures side by side. The last one says how many more there are. */
function MediaGrid({ msg, files, showSize }: MediaGridProps) {
  // Inside a post the frame has a fixed ratio and the tiles get none of their own. Elsewhere each
  // tile has `TILE_RATIO`.
  const isPost = use(PostFrameContext);
  // Of seven files the first four are shown, and the last tile gets 7 - 4 = 3 as its count. With
  // exactly four it gets 0. Cutting from the start keeps a tile's index equal to its index in
  // `files`, which the viewer needs.
  const shown = files.slice(0, MAX_TILES);
  return (
    <div
      className={cn(styles.grid, shown.length === 3 && styles.three, isPost && styles.post)}
      style={isPost ? postFrameStyle(POST_RATIO) : mediaTargetWidthStyle(16, 9)}
    >
      {shown.map((file, index) => (
        <MediaTile
          key={index}
          file={file}
          showSize={showSize}
          frameRatio={isPost ? undefined : TILE_RATIO}
          moreCount={index === MAX_TILES - 1 ? files.length - MAX_TILES : 0}
          onOpen={() => openInViewer(msg, files, index)}
        />
      ))}
    </div>
  );
}

/** Whether the sender has chosen the grid for the album. */
const isGrid = ({ mediaGroupId }: Message): boolean => mediaGroupId?.startsWith('grid:') ?? false;

/**
 * The default covers a message without attachments. Filtering keeps the sender's order within each
 * group.
 */
function sortFiles(files: readonly Attachment[] = []) {
  const visuals = files.filter(isVisualAttachment);
  const rounds = files.filter(isRoundAttachment);
  // Sound is looked for only among what is left here, so a file already taken as a visual or a
  // video note does not appear again as a song or a plain file.
  const rest = files.filter((file) => !isVisualAttachment(file) && !isRoundAttachment(file));
  return {
    visuals,
    rounds,
    songs: rest.filter(isAudioAttachment),
    others: rest.filter((file) => !isAudioAttachment(file)),
  };
}
