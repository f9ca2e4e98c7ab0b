using Newtonsoft.Json;

namespace Rollendra.Game.Data;

/// <summary>What no form of an old level stored about itself: where it lay, and what could be done with it there.</summary>
public abstract class LegacyLevel
{
    [JsonIgnore] public string? Name;
    [JsonIgnore] public string? RelativePath;
    [JsonIgnore] public string? Path;
    [JsonIgnore] public bool Custom = true;
    [JsonIgnore] public bool Writable;
}
