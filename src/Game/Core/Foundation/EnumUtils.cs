namespace Quellmoor.Framework.Util;

/// <summary>Counts and parses the names of an enum. Throws for unknown names.</summary>
public class EnumUtils<T> where T : struct, Enum
{
    /// <summary>Number of names. Two names for the same value count twice.</summary>
    public static int Count => Enum.GetNames<T>().Length;

    public static T Get(string name, bool ignoreCase) => Enum.Parse<T>(name, ignoreCase);
}
