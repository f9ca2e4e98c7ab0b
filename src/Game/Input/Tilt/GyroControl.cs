using Rollendra.Game.Race;

namespace Rollendra.Game.Input;

/// <summary>Makes the device's tilt at the start of a level the neutral one, and again whenever the player asks for it.</summary>
public sealed class GyroControl : Component
{
    public void CacheReference() => TiltSteering.CacheReference();

    protected override void Start()
    {
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += _ => CacheReference();
    }
}
