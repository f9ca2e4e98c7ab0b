using Rollendra.Engine.Audio;

namespace Rollendra.Game.Race;

/// <summary>Changes the atmosphere of a level if one of the players uses a certain skin.</summary>
public abstract class Theme : Component
{
    /// <summary>ID of the theme, in lower case. Skins refer to it.</summary>
    public abstract string Id { get; }

    public abstract AudioClip? ThemeSong { get; }
}
