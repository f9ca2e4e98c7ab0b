using Rollendra.Engine.Audio;

namespace Rollendra.Game.Race;

/// <summary>Gives a whole level another mood when one of its players wears a certain skin.</summary>
public abstract class Theme : Component
{
    /// <summary>In lower case.</summary>
    public abstract string Id { get; }

    public abstract AudioClip? ThemeSong { get; }
}
