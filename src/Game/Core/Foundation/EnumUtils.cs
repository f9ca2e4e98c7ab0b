namespace Quellmoor.Framework.Util;

/// <summary>Counts and reads the names of an enumeration; unknown names are errors.</summary>
public class EnumUtils<T> where T : struct, Enum
{
    /// <summary>How many names there are; two names of one value count twice.</summary>
    public static int Count => Enum.GetNames<T>().Length;

    public static T Get(string name, bool ignoreCase) => Enum.Parse<T>(name, ignoreCase);
}
