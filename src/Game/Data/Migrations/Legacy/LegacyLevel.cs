using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>The properties of old level formats that weren't part of the file, such as the level's location.</summary>
public abstract class LegacyLevel
{
    [JsonIgnore] public string? Name;
    [JsonIgnore] public string? RelativePath;
    [JsonIgnore] public string? Path;
    [JsonIgnore] public bool Custom = true;
    [JsonIgnore] public bool Writable;
}
