package app.marvex;

import java.io.File;
import java.io.IOException;

/** The folder that only this app can read. Its pages name files in it, and must never reach another. */
final class OwnFolder {

    private final File root;

    OwnFolder(File root) throws IOException {
        this.root = root.getCanonicalFile();
    }

    File find(String path) throws IOException {
        File file = new File(root, path).getCanonicalFile();
        if (!file.toPath().startsWith(root.toPath())) throw new IOException("EINVAL: outside of the app's folder");
        return file;
    }
}
