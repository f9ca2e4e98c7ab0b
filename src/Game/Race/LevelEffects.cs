using Rollendra.Game.Blocks;

namespace Rollendra.Game.Race;

/// <summary>The light, fog and camera settings that a level stores beside its blocks: what makes each of them by its name.</summary>
public static class LevelEffects
{
    public static CaseInsensitiveDictionary<Func<SceneObject, Component>> Factories { get; } = new();
}
