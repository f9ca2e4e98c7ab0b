using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Rollendra.Game.Core;

/// <summary>Writes only the fields of vectors, boxes and colours, not properties that follow from them, such as lengths.</summary>
internal sealed class ValueFieldsResolver : DefaultContractResolver
{
    /// <summary>Shared by all settings, because it caches what it finds out about each type.</summary>
    public static readonly ValueFieldsResolver Instance = new();

    protected override IList<JsonProperty> CreateProperties(Type type, MemberSerialization memberSerialization)
    {
        var members = base.CreateProperties(type, memberSerialization);
        if (!type.IsValueType || type.Namespace != typeof(Vector3).Namespace) return members;

        var fields = members.Where(member => type.GetField(member.UnderlyingName!) != null).ToList();

        // Some of these types, such as rectangles, have no public fields.
        return fields.Count > 0 ? fields : members.Where(member => member.Writable).ToList();
    }
}
