using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Exposes the settings of a wobbly platform in the level editor.</summary>
public sealed class WobblyFragment : AutoBindFragment
{
    public WobblyFragment() => id = "wobbly";

    public static Component Add(SceneObject block)
    {
        var platform = block.AddComponent<Wobbly>();
        block.AddComponent<WobblyFragment>().Sync(platform);
        return platform;
    }
}
