namespace Rollendra.Game.Data;

/// <summary>Preferences in memory, to try out migrations.</summary>
public sealed class MockPreferences(Dictionary<string, string?>? preset = null) : IPreferences
{
    /// <summary>What was saved last, by whichever instance.</summary>
    private static Dictionary<string, string?> disk = [];

    private readonly Dictionary<string, string?> current = preset ?? new(disk);

    public void SetString(string key, string? value) => current[key] = value;

    public string? GetString(string key, string? defaultValue) => current.GetValueOrDefault(key, defaultValue);

    public void SetFloat(string key, float value) => throw new NotImplementedException();

    public float GetFloat(string key, float defaultValue) => throw new NotImplementedException();

    public bool HasKey(string key) => current.ContainsKey(key);

    public void DeleteKey(string key) => current.Remove(key);

    public void DeleteAll() => current.Clear();

    public void Save() => disk = new(current);
}
