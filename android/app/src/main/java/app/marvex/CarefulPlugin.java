package app.marvex;

import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import java.util.concurrent.ExecutorService;
import java.util.concurrent.Executors;

/** Capacitor ends the app when a method throws, and has one thread for the methods of all plugins. */
abstract class CarefulPlugin extends Plugin {

    interface Work {
        void run() throws Exception;
    }

    /** As many as there is work for: a file that is copied slowly must not hold up the next result. */
    private final ExecutorService threads = Executors.newCachedThreadPool();

    static void answer(PluginCall call, Work work) {
        try {
            work.run();
        } catch (Exception error) {
            call.reject(error.toString(), error);
        }
    }

    /** For what takes its time. */
    void answerLater(PluginCall call, Work work) {
        answer(call, () -> threads.execute(() -> answer(call, work)));
    }

    @Override
    protected void handleOnDestroy() {
        threads.shutdown();
    }
}
