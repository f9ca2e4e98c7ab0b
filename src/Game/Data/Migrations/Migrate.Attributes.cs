namespace Rollendra.Game.Data;

public sealed partial class Migrate
{
    /// <summary>
    /// Normalizes the keys of a block's saved attributes. A key such as "transform_0_position" consists of a fragment's type, its number
    /// and the attribute's name. Removes spaces, converts the key to lower case, and numbers the fragments of each type from 0, in order of
    /// appearance. Other keys stay unchanged.
    /// </summary>
    public static Dictionary<string, string> MigrateAttributes(Dictionary<string, string>? attributes) => MigratePairs(attributes ?? []);

    /// <summary>
    /// Numbers the fragments of each type from 0. Old levels numbered all fragments of a block together: after "transform_0_position",
    /// "light_1_color" becomes "light_0_color".
    /// </summary>
    internal static Dictionary<string, string> MigratePairs(IReadOnlyCollection<KeyValuePair<string, string>> attributes)
    {
        var migrated = new Dictionary<string, string>(attributes.Count);

        // Both collections are accessed with parts of the keys as spans, to avoid allocating a string for each attribute.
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

            // The attributes of a fragment are stored one after the other, so this attribute belongs to the last fragment of its type.
            var lastFragment = count - 1;
            migrated[name.WithNumber(lastFragment)] = value;
        }

        return migrated;
    }

    /// <summary>Splits a key at its first two underscores. The attribute's name may contain more underscores.</summary>
    private readonly struct AttributeName(string key)
    {
        private readonly int typeEnd = key.IndexOf('_');

        private int FragmentEnd => typeEnd < 0 ? -1 : key.IndexOf('_', typeEnd + 1);

        public bool IsValid => FragmentEnd > 0;

        public ReadOnlySpan<char> Type => key.AsSpan(0, typeEnd);

        /// <summary>The fragment's type and number, such as "transform_0".</summary>
        public ReadOnlySpan<char> Fragment => key.AsSpan(0, FragmentEnd);

        /// <summary>Returns the key with another fragment number. Avoids allocating a string if the number is already right.</summary>
        public string WithNumber(int number)
        {
            var digits = key.AsSpan(typeEnd + 1, FragmentEnd - typeEnd - 1);
            var hasNumber = digits.Length == 1 && int.TryParse(digits, out var old) && old == number;
            return hasNumber ? key : $"{Type}_{number}{key.AsSpan(FragmentEnd)}";
        }
    }
}
