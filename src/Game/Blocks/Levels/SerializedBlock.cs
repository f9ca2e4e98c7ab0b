using Newtonsoft.Json;
using Rollendra.Game.Data;

namespace Rollendra.Game.Blocks;

/// <summary>A block as levels store it: what it was made from, and the texts of all its attributes.</summary>
[JsonConverter(typeof(SerializedBlockJsonConverter))]
public sealed class SerializedBlock
{
    public SerializedBlock(Dictionary<string, string>? attributes = null) => Attributes = Migrate.MigrateAttributes(attributes);

    private SerializedBlock(List<KeyValuePair<string, string>> attributes) => Attributes = Migrate.MigratePairs(attributes);

    public string? Name { get; set; }

    /// <summary>null for a block that nothing can refer to.</summary>
    public string? GUID { get; set; }

    /// <summary>The id of the template, or of the definition if this is a placed group; null for a plain container.</summary>
    public string? ID { get; set; }

    /// <summary>Whether this is a placed group. Its content is stored in the group's definition, not below this block.</summary>
    public bool Group { get; set; }
    public Dictionary<string, string> Attributes { get; }

    /// <summary>Creates a block from a list of attributes. Faster than the constructor, for which they must be in a dictionary.</summary>
    internal static SerializedBlock FromPairs(List<KeyValuePair<string, string>> attributes) => new(attributes);

    public bool ShouldSerializeAttributes() => Attributes.Count > 0;

    /// <summary>Ignores GUIDs and group flags: a level in which only these differ hasn't changed.</summary>
    public override bool Equals(object? other) =>
        other is SerializedBlock block && Name == block.Name && ID == block.ID && Attributes.Count == block.Attributes.Count
        && Attributes.All(entry => block.Attributes.TryGetValue(entry.Key, out var value) && value == entry.Value);

    public override int GetHashCode() => HashCode.Combine(Name, ID, Attributes.Count);

    public static bool operator ==(SerializedBlock? a, SerializedBlock? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(SerializedBlock? a, SerializedBlock? b) => !(a == b);

    public override string ToString() => $"{Name} [{ID}]";
}
