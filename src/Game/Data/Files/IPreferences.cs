namespace Rollendra.Game.Data;

/// <summary>A few texts and numbers by key, for what must be known before all other data.</summary>
public interface IPreferences
{
    void SetString(string key, string? value);

    string? GetString(string key, string? defaultValue);

    void SetFloat(string key, float value);

    float GetFloat(string key, float defaultValue);

    bool HasKey(string key);

    void DeleteKey(string key);

    void DeleteAll();

    void Save();
}
