using Rollendra.Engine.Ui;

namespace Rollendra.Game.Core;

/// <summary>An icon font with the names of its characters.</summary>
public abstract class IconPack : Component
{
    [field: Stored] public Font? Font { get; set; }

    /// <summary>Code points by name. They are parsed again at every call, so callers should keep the result.</summary>
    public abstract Dictionary<string, int> Icons { get; }
}
