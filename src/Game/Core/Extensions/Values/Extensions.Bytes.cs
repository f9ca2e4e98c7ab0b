namespace Rollendra.Game.Core;

public static partial class Extensions
{
    /// <summary>Encodes the bytes as Base64.</summary>
    public static string GetString(this byte[] bytes) => Convert.ToBase64String(bytes);

    /// <summary>Decodes Base64.</summary>
    public static byte[] GetBytes(this string str) => Convert.FromBase64String(str);

    // Not an extension method, because streams have a method with the same name.
    public static void Write(FileStream fs, byte[] bytes) => fs.Write(bytes);
}
