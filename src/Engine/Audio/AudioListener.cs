using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Audio;

/// <summary>
/// The position from which the world is heard. Only the listener that was enabled last is used. Without any, spatial sounds are silent.
/// </summary>
public sealed class AudioListener : Component
{
    private static readonly List<AudioListener> all = [];

    internal static AudioListener? Current => all.Count > 0 ? all[^1] : null;

    protected override void OnEnable() => all.Add(this);

    protected override void OnDisable() => all.Remove(this);
}
