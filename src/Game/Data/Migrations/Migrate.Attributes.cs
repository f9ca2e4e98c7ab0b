namespace Rollendra.Game.Data;

public sealed partial class Migrate
{
    /// <summary>
    /// Brings the keys of stored attributes, such as "transform_0_position", into their present form: lower case, no spaces, and each
    /// type's fragments numbered from 0 in order of appearance. A key that isn't made of a type, a number and a name stays as it is.
    /// </summary>
    public static Dictionary<string, string> MigrateAttributes(Dictionary<string, string>? attributes) => MigratePairs(attributes ?? []);

    internal static Dictionary<string, string> MigratePairs(IReadOnlyCollection<KeyValuePair<string, string>> attributes)
    {
        var migrated = new Dictionary<string, string>(attributes.Count);

        // Looked up by spans of the keys, so that only the first key of each fragment allocates strings.
        var instances = new HashSet<string>().GetAlternateLookup<ReadOnlySpan<char>>();
        var counts = new Dictionary<string, int>().GetAlternateLookup<ReadOnlySpan<char>>();
        foreach (var (key, value) in attributes)
        {
            var name = new AttributeName(key.Replace(" ", "").ToLowerInvariant());
            if (!name.IsValid)
            {
                migrated[key] = value;
                continue;
            }

            counts.TryGetValue(name.Type, out var count);
            if (instances.Add(name.Instance)) counts[name.Type] = ++count;
            migrated[name.WithNumber(count - 1)] = value;
        }

        return migrated;
    }

    /// <summary>A key cut at its first two underscores; the attribute's own name may hold more of them.</summary>
    private readonly struct AttributeName(string key)
    {
        private readonly int typeEnd = key.IndexOf('_');

        private int InstanceEnd => typeEnd < 0 ? -1 : key.IndexOf('_', typeEnd + 1);

        public bool IsValid => InstanceEnd > 0;

        public ReadOnlySpan<char> Type => key.AsSpan(0, typeEnd);
        public ReadOnlySpan<char> Instance => key.AsSpan(0, InstanceEnd);

        public string WithNumber(int number)
        {
            var digits = key.AsSpan(typeEnd + 1, InstanceEnd - typeEnd - 1);
            return int.TryParse(digits, out var old) && old == number && digits.Length == 1
                ? key
                : $"{Type}_{number}{key.AsSpan(InstanceEnd)}";
        }
    }
}
