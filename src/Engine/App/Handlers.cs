namespace Rollendra.Engine.App;

/// <summary>Raises events so that all handlers are called, even if one of them throws. Exceptions are logged.</summary>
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
