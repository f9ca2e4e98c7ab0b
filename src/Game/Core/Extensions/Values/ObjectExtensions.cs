namespace Rollendra.Game.Core;

/// <summary>Makes deep copies.</summary>
public static class ObjectExtensions
{
    /// <summary>Returns a deep copy. Only includes what can be serialized to JSON.</summary>
    public static T Copy<T>(this T source) => Utils.CloneJson(source)!;
}
