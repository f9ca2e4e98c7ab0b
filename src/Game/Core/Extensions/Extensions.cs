namespace Rollendra.Game.Core;

/// <summary>Small conversions of texts, numbers, colours and references.</summary>
public static partial class Extensions
{
    /// <summary>Null for a destroyed engine object, so that ?. and ?? work on the result.</summary>
    public static T? CheckReference<T>(this T? component) where T : class =>
        component == null || component.Equals(null) ? null : component;
}
