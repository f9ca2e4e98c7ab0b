namespace Rollendra.Engine.App;

/// <summary>
/// Raises events that must reach all handlers: if one of them throws, the error is logged and the others are still called.
/// </summary>
public static class Handlers
{
    public static void NotifyAll(this Action? handlers)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(handlers)) Try(handler, static handler => handler());
    }

    public static void NotifyAll<T>(this Action<T>? handlers, T news)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(handlers)) Try(handler, handler => handler(news));
    }

    private static void Try<T>(T handler, Action<T> call) where T : Delegate
    {
        try
        {
            call(handler);
        }
        catch (Exception error)
        {
            EngineLog.Exception(error, handler.Target as Scene.EngineObject);
        }
    }
}
