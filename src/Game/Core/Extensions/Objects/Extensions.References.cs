namespace Rollendra.Game.Core;

public static partial class Extensions
{
    /// <summary>None for what was destroyed, so that ?. and ?? work on it.</summary>
    public static T? CheckReference<T>(this T? component) where T : class => component.IsObjectNull() ? null : component;
}
