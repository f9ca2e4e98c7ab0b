namespace Rollendra.Game.Data;

/// <summary>Key-value store for the few values that are needed before all other data is loaded.</summary>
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
