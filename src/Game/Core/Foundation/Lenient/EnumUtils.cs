namespace _Framework.Scripts;

/// <summary>Counts and reads the names of an enumeration; unknown names stand for its zero value.</summary>
public class EnumUtils<T> where T : struct, IConvertible
{
    /// <summary>How many names there are; two names of one value count twice.</summary>
    public static int Count => typeof(T).IsEnum
        ? Enum.GetNames(typeof(T)).Length
        : throw new ArgumentException("T must be an enumerated type");

    public static T Get(string? name, bool ignoreCase) => Enum.TryParse<T>(name, ignoreCase, out var value) ? value : default;
}
