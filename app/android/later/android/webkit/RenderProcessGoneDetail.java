package android.webkit;

/** Came after the android.jar that compiles the app, which only names it. */
public abstract class RenderProcessGoneDetail {
}
