using Rollendra.Game.Race;

namespace Rollendra.Game.Input;

/// <summary>Takes the way the device is held when a level begins as neutral, and again whenever the player asks for it.</summary>
public sealed class GyroControl : Component
{
    public void CacheReference() => TiltSteering.CacheReference();

    protected override void Start()
    {
        if (GameManager.Instance is { } game) game.OnLevelLoadedAutoTrigger += _ => CacheReference();
    }
}
