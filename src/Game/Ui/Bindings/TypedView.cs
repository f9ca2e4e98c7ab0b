namespace Rollendra.Game.Ui;

/// <summary>Caches the typed view of a control that holds objects. A control can only be viewed as one type.</summary>
internal static class TypedView
{
    public static T Of<T>(Component control, ref object? cached, Func<T> create) where T : class =>
        (cached ??= create()) as T ?? throw new InvalidOperationException($"{control.GetType().Name} was cached as another type already.");
}
