namespace _Framework.Scripts;

/// <summary>Counts and parses the names of an enum. Returns its zero value for unknown names.</summary>
public class EnumUtils<T> where T : struct, IConvertible
{
    /// <summary>Number of names. Two names for the same value count twice.</summary>
    public static int Count => typeof(T).IsEnum
        ? Enum.GetNames(typeof(T)).Length
        : throw new ArgumentException("T must be an enumerated type");

    public static T Get(string? name, bool ignoreCase) => Enum.TryParse<T>(name, ignoreCase, out var value) ? value : default;
}
