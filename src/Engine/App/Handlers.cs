namespace Rollendra.Engine.App;

/// <summary>For events that the main loop raises: nothing above it would catch an error.</summary>
internal static class Handlers
{
    /// <summary>Calls all handlers; an error in one of them is logged, and the others still hear of it.</summary>
    public static void Tell<T>(this Action<T>? handlers, T news)
    {
        foreach (var handler in Delegate.EnumerateInvocationList(handlers))
        {
            try
            {
                handler(news);
            }
            catch (Exception error)
            {
                EngineLog.Exception(error, handler.Target as Scene.EngineObject);
            }
        }
    }
}
