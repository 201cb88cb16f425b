import java.net.URL;
import java.net.URLClassLoader;
import java.nio.file.Path;
import java.util.Arrays;

/** Starts the test as a phone starts an app: by a class loader of its own, which threads that Java has not started don't know. */
class Phone extends URLClassLoader {
    private Phone(URL... classes) {
        super(classes);
    }

    @Override
    protected Class<?> findClass(String name) throws ClassNotFoundException {
        if (name.equals(System.getProperty("missing"))) throw new ClassNotFoundException(name);
        return super.findClass(name);
    }

    public static void main(String[] arguments) throws Exception {
        Class<?> test = new Phone(Path.of(arguments[0]).toUri().toURL()).loadClass("com.zel.lib.BridgeTest");
        test.getMethod("main", String[].class).invoke(null, (Object) Arrays.copyOfRange(arguments, 1, arguments.length));
    }
}
