using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Audio;

/// <summary>
/// Where the world is heard from. There is one at a time, the last one switched on; without any, only flat sounds are heard.
/// </summary>
public sealed class AudioListener : Component
{
    private static readonly List<AudioListener> all = [];

    internal static AudioListener? Current => all.Count > 0 ? all[^1] : null;

    protected override void OnEnable() => all.Add(this);

    protected override void OnDisable() => all.Remove(this);
}
