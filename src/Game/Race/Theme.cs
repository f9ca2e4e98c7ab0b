using Rollendra.Engine.Audio;

namespace Rollendra.Game.Race;

/// <summary>Another mood for a whole level, called up by the skin of one of its players.</summary>
public abstract class Theme : Component
{
    /// <summary>In lower case.</summary>
    public abstract string Id { get; }

    public abstract AudioClip? ThemeSong { get; }
}
