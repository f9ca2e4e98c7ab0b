namespace Rollendra.Game.Data;

public sealed partial class Migrate
{
    /// <summary>
    /// Brings the keys of stored attributes, such as "transform_0_position", into their present form: lower case, no spaces, and each
    /// type's fragments numbered from 0 in order of appearance. A key that isn't made of a type, a number and a name stays as it is.
    /// </summary>
    public static Dictionary<string, string> MigrateAttributes(Dictionary<string, string>? attributes) => MigratePairs(attributes ?? []);

    /// <summary>Numbers the fragments of each type from 0. Old levels numbered all fragments of a block together.</summary>
    internal static Dictionary<string, string> MigratePairs(IReadOnlyCollection<KeyValuePair<string, string>> attributes)
    {
        var migrated = new Dictionary<string, string>(attributes.Count);

        // Looked up by spans of the keys, so that only the first key of each fragment allocates strings.
        var seenFragments = new HashSet<string>().GetAlternateLookup<ReadOnlySpan<char>>();
        var fragmentCounts = new Dictionary<string, int>().GetAlternateLookup<ReadOnlySpan<char>>();
        foreach (var (key, value) in attributes)
        {
            var name = new AttributeName(key.Replace(" ", "").ToLowerInvariant());
            if (!name.IsValid)
            {
                migrated[key] = value;
                continue;
            }

            fragmentCounts.TryGetValue(name.Type, out var count);
            if (seenFragments.Add(name.Fragment))
            {
                count++;
                fragmentCounts[name.Type] = count;
            }

            // The key belongs to the type's latest fragment, because the keys of a fragment are stored one after the other.
            migrated[name.WithNumber(count - 1)] = value;
        }

        return migrated;
    }

    /// <summary>A key cut at its first two underscores; the attribute's own name may hold more of them.</summary>
    private readonly struct AttributeName(string key)
    {
        private readonly int typeEnd = key.IndexOf('_');

        private int FragmentEnd => typeEnd < 0 ? -1 : key.IndexOf('_', typeEnd + 1);

        public bool IsValid => FragmentEnd > 0;

        public ReadOnlySpan<char> Type => key.AsSpan(0, typeEnd);

        /// <summary>The type with the fragment's number, such as "transform_0".</summary>
        public ReadOnlySpan<char> Fragment => key.AsSpan(0, FragmentEnd);

        /// <summary>The key with another number. Mostly it has the right one already, and no new text is made.</summary>
        public string WithNumber(int number)
        {
            var digits = key.AsSpan(typeEnd + 1, FragmentEnd - typeEnd - 1);
            var hasNumber = digits.Length == 1 && int.TryParse(digits, out var old) && old == number;
            return hasNumber ? key : $"{Type}_{number}{key.AsSpan(FragmentEnd)}";
        }
    }
}
