package app.marvex;

import static org.junit.Assert.assertArrayEquals;
import static org.junit.Assert.assertTrue;

import java.io.ByteArrayOutputStream;
import java.io.IOException;
import java.io.InputStream;
import java.util.concurrent.atomic.AtomicInteger;
import org.junit.Test;

public class ReadAheadTest {

    private static final int ROOM = 64 * 1024;

    /** A source of small parts, which counts what was taken of it. */
    private static InputStream source(byte[] content, AtomicInteger taken) {
        return new InputStream() {
            @Override
            public int read() {
                throw new UnsupportedOperationException();
            }

            @Override
            public int read(byte[] into, int start, int length) {
                int count = Math.min(Math.min(length, 1000), content.length - taken.get());
                if (count == 0) return -1;
                System.arraycopy(content, taken.getAndAdd(count), into, start, count);
                return count;
            }
        };
    }

    private static Thread gather(ReadAhead ahead, InputStream source) {
        Thread thread = new Thread(() -> {
            try {
                ahead.gather(source);
            } catch (IOException nobodyWantsMore) {
                // That is what ends it.
            }
        });
        thread.start();
        return thread;
    }

    @Test(timeout = 20_000)
    public void givesAllInOrderAndTakesNoMoreThanItHasRoomFor() throws Exception {
        byte[] content = new byte[10 * ROOM + 7];
        for (int index = 0; index < content.length; index++) content[index] = (byte) (index * 31 / 7);
        AtomicInteger taken = new AtomicInteger();
        ReadAhead ahead = new ReadAhead(ROOM);
        gather(ahead, source(content, taken));

        ByteArrayOutputStream all = new ByteArrayOutputStream();
        for (byte[] piece; (piece = ahead.read()) != null; ) {
            all.write(piece);
            assertTrue(taken.get() <= all.size() + ROOM + 1000);
        }
        assertArrayEquals(content, all.toByteArray());
    }

    @Test(timeout = 20_000)
    public void endsWhenNobodyWantsMore() throws Exception {
        ReadAhead ahead = new ReadAhead(ROOM);
        Thread thread = gather(ahead, source(new byte[10 * ROOM], new AtomicInteger()));
        ahead.read();
        ahead.close();
        thread.join();
    }
}
