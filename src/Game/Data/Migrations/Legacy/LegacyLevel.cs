using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>Properties of old levels that weren't saved: the level's location, and whether it was writable.</summary>
public abstract class LegacyLevel
{
    [JsonIgnore] public string? Name;
    [JsonIgnore] public string? RelativePath;
    [JsonIgnore] public string? Path;
    [JsonIgnore] public bool Custom = true;
    [JsonIgnore] public bool Writable;
}
