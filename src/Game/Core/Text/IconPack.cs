using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>An icon font and the names of its icons.</summary>
public abstract class IconPack : Component
{
    [field: Stored] public Font? Font { get; set; }

    /// <summary>Code points of the icons by name. Parsed again at each call, so callers should cache the result.</summary>
    public abstract Dictionary<string, int> Icons { get; }
}
