package app.marvex;

import java.io.IOException;
import java.io.InputStream;
import java.io.PipedInputStream;
import java.io.PipedOutputStream;
import java.util.Arrays;

/**
 * A connection hands out a few kilobytes at a time, and each call of the page costs as much as many of them.
 * So they are gathered here until somebody asks, but never more than there is room for.
 */
final class ReadAhead {

    private final byte[] piece;
    private final PipedInputStream gathered;
    private final PipedOutputStream room;

    ReadAhead(int bytes) throws IOException {
        piece = new byte[bytes];
        gathered = new PipedInputStream(bytes);
        room = new PipedOutputStream(gathered);
    }

    /** Returns when the source has ended, or nobody wants more of it. */
    void gather(InputStream source) throws IOException {
        byte[] part = new byte[8192];
        try (room) {
            for (int count; (count = source.read(part)) >= 0; ) {
                room.write(part, 0, count);
                // Otherwise a reader that waits would look again only every second.
                room.flush();
            }
        }
    }

    /** All that has come since the last call, at least a byte; null once the source has ended. */
    synchronized byte[] read() throws IOException {
        int count = gathered.read(piece);
        return count < 0 ? null : Arrays.copyOf(piece, count);
    }

    void close() throws IOException {
        gathered.close();
    }
}
