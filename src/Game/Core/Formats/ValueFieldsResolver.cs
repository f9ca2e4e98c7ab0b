using Newtonsoft.Json;
using Newtonsoft.Json.Serialization;

namespace Rollendra.Game.Core;

/// <summary>Writes vectors, boxes and colours as what they hold, without lengths, unit vectors and others that follow from it.</summary>
internal sealed class ValueFieldsResolver : DefaultContractResolver
{
    /// <summary>One for all, because it remembers what it found out about each type.</summary>
    public static readonly ValueFieldsResolver Instance = new();

    protected override IList<JsonProperty> CreateProperties(Type type, MemberSerialization memberSerialization)
    {
        var members = base.CreateProperties(type, memberSerialization);
        if (!type.IsValueType || type.Namespace != typeof(Vector3).Namespace) return members;

        var fields = members.Where(member => type.GetField(member.UnderlyingName!) != null).ToList();
        return fields.Count > 0 ? fields : members.Where(member => member.Writable).ToList();
    }
}
