namespace Rollendra.Game.Core;

/// <summary>Makes deep copies.</summary>
public static class ObjectExtensions
{
    /// <summary>A deep copy of everything that can be stored as JSON.</summary>
    public static T Copy<T>(this T source) => Utils.CloneJson(source)!;
}
