using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Rollendra.Game.Core;

/// <summary>
/// Only serializes the fields of vectors, boxes and colours. Their properties, such as the length of a vector, are calculated from the
/// fields.
/// </summary>
internal sealed class ValueFieldsResolver : DefaultContractResolver
{
    /// <summary>Shared by all settings, because it caches the members of each type.</summary>
    public static readonly ValueFieldsResolver Instance = new();

    protected override IList<JsonProperty> CreateProperties(Type type, MemberSerialization memberSerialization)
    {
        var members = base.CreateProperties(type, memberSerialization);

        // Vectors, boxes and colours are in the same namespace as Vector3.
        var isMathValue = type.IsValueType && type.Namespace == typeof(Vector3).Namespace;
        if (!isMathValue) return members;

        // Some of these types, such as rectangles, have no public fields but properties with a setter.
        var fields = members.Where(member => type.GetField(member.UnderlyingName!) != null).ToList();
        return fields.Count > 0 ? fields : members.Where(member => member.Writable).ToList();
    }
}
