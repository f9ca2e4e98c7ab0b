using System.Xml;
using System.Xml.Serialization;

namespace Rollendra.Game.Core;

public static partial class Utils
{
    public static string ToXml<T>(T value)
    {
        using var text = new StringWriter();
        new XmlSerializer(typeof(T)).Serialize(text, value);
        return text.ToString();
    }

    /// <summary>Throws if the XML contains a DTD, because that could define malicious entities.</summary>
    public static T? FromXml<T>(string? xml)
    {
        using var reader = XmlReader.Create(new StringReader(xml ?? ""));
        return (T?)new XmlSerializer(typeof(T)).Deserialize(reader);
    }
}
