namespace Rollendra.Game.Ui;

/// <summary>Controls that hold objects are seen as one type, and only ever as that one.</summary>
internal static class TypedView
{
    public static T Of<T>(Component control, ref object? kept, Func<T> make) where T : class =>
        (kept ??= make()) as T ?? throw new InvalidOperationException($"{control.GetType().Name} was cached as another type already.");
}
