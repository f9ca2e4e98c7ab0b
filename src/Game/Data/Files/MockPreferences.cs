namespace Rollendra.Game.Data;

/// <summary>Preferences that are only kept in memory, for testing migrations.</summary>
public sealed class MockPreferences(Dictionary<string, string?>? preset = null) : IPreferences
{
    /// <summary>The values that were saved last. Like a file, they are shared by all instances.</summary>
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
