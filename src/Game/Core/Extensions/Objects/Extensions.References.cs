namespace Rollendra.Game.Core;

public static partial class Extensions
{
    /// <summary>Returns null for a destroyed object, so that ?. and ?? work on the result.</summary>
    public static T? CheckReference<T>(this T? component) where T : class => component.IsObjectNull() ? null : component;
}
