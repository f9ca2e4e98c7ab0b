using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>The light, fog and camera settings that a level stores beside its blocks: what makes each of them by its name.</summary>
public static class LevelEffects
{
    public static CaseInsensitiveDictionary<Func<SceneObject, Component>> Factories { get; } = new()
    {
        ["playerlight"] = AutoBindFragment.FromDynamic<PlayerLightEffect>("playerlight"),
        ["lighting"] = AutoBindFragment.FromDynamic<LightingEffect>("lighting"),
        ["bloom"] = AutoBindFragment.FromDynamic<BloomEffect>("bloom"),
        ["camera"] = AutoBindFragment.FromDynamic<CameraEffect>("camera"),
        ["fog"] = AutoBindFragment.FromDynamic<FogEffect>("fog"),
    };
}
