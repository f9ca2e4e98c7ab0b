namespace Rollendra.Game.Core;

/// <summary>Invokes callbacks that may be null, and caches the results of functions.</summary>
public static class DelegateExtensions
{
    public static void SafeInvoke(this Action? action) => action?.Invoke();
    public static void SafeInvoke<T>(this Action<T>? action, T arg) => action?.Invoke(arg);
    public static void SafeInvoke<T, U>(this Action<T, U>? action, T arg1, U arg2) => action?.Invoke(arg1, arg2);
    public static void SafeInvoke<T, U, V>(this Action<T, U, V>? action, T arg1, U arg2, V arg3) => action?.Invoke(arg1, arg2, arg3);
    public static void SafeInvoke<T, U, V, W>(this Action<T, U, V, W>? action, T arg1, U arg2, V arg3, W arg4) =>
        action?.Invoke(arg1, arg2, arg3, arg4);

    public static TReturn? SafeInvoke<TReturn>(this Func<TReturn>? function) => function is null ? default : function();
    public static TReturn? SafeInvoke<T, TReturn>(this Func<T, TReturn>? function, T arg) => function is null ? default : function(arg);
    public static TReturn? SafeInvoke<T, U, TReturn>(this Func<T, U, TReturn>? function, T arg1, U arg2) =>
        function is null ? default : function(arg1, arg2);
    public static TReturn? SafeInvoke<T, U, V, TReturn>(this Func<T, U, V, TReturn>? function, T arg1, U arg2, V arg3) =>
        function is null ? default : function(arg1, arg2, arg3);
    public static TReturn? SafeInvoke<T, U, V, W, TReturn>(this Func<T, U, V, W, TReturn>? function, T arg1, U arg2, V arg3, W arg4) =>
        function is null ? default : function(arg1, arg2, arg3, arg4);

    public static bool HasHandler(this Action action, Action? handler) => action.GetInvocationList().Contains(handler);

    /// <summary>Whether there are no event handlers. A single static method counts as a placeholder, not as a handler.</summary>
    public static bool IsEmpty(this Delegate? callback) => callback is null || (callback.HasSingleTarget && callback.Target is null);

    /// <summary>Calls the function only once and caches the result. If it throws, further calls return the type's default value.</summary>
    public static Func<TResult?> Memoize<TResult>(this Func<TResult> getValue)
    {
        var wasCalled = false;
        TResult? value = default;
        return () =>
        {
            if (wasCalled) return value;

            // Set before the call, so that a function that throws isn't called again.
            wasCalled = true;
            return value = getValue();
        };
    }

    /// <summary>Calls the function once per argument and caches the results. If it throws, it's called again the next time.</summary>
    public static Func<T, TResult> Memoize<T, TResult>(this Func<T, TResult> func) where T : notnull
    {
        var results = new Dictionary<T, TResult>();
        return argument => results.TryGetValue(argument, out var cached) ? cached : results[argument] = func(argument);
    }
}
