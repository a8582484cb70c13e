package app.marvex;

import static org.junit.Assert.assertEquals;
import static org.junit.Assert.assertThrows;

import java.io.File;
import java.io.IOException;
import org.junit.Rule;
import org.junit.Test;
import org.junit.rules.TemporaryFolder;

public class OwnFolderTest {

    @Rule
    public final TemporaryFolder disk = new TemporaryFolder();

    @Test
    public void findsFilesInTheFolderOnly() throws IOException {
        File files = disk.newFolder("files");
        OwnFolder folder = new OwnFolder(files);
        assertEquals(new File(files.getCanonicalFile(), "Reports/Site A.pdf"), folder.find("Reports/Site A.pdf"));
        for (String path : new String[] { "../shared_prefs/a.xml", "Reports/../../files2/a", "../filesystem" }) {
            assertThrows(path, IOException.class, () -> folder.find(path));
        }
    }
}
