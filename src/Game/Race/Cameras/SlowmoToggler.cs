/*
 * Slows the shared game clock or resets it.
 */
namespace Rollendra.Game.Race;

public sealed class SlowmoToggler : Component
{
    private const float SlowTime = 0.25f;

    /// <summary>
    /// Overwrites any earlier scale, even 0, without restoring it later.
    /// </summary>
    public void Slowmo(bool slowmo) => Clock.Scale = slowmo ? SlowTime : 1;
}
