using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>The properties of old levels that were never stored: where a level was, and whether it could be changed there.</summary>
public abstract class LegacyLevel
{
    [JsonIgnore] public string? Name;
    [JsonIgnore] public string? RelativePath;
    [JsonIgnore] public string? Path;
    [JsonIgnore] public bool Custom = true;
    [JsonIgnore] public bool Writable;
}
