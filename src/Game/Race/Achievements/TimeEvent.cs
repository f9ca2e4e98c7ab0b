namespace Rollendra.Game.Race;

/// <summary>A period between two Unix timestamps, both inclusive.</summary>
public sealed record TimeEvent(long start, long end)
{
    public bool Contains(DateTimeOffset time) => time.ToUnixTimeSeconds() >= start && time.ToUnixTimeSeconds() <= end;

    /// <summary>Whether the current time is in the period. Uses the time server if it is available, otherwise the device's clock.</summary>
    public async Task<bool> IsActive()
    {
        try
        {
            return Contains(await Utils.GetNetworkTime());
        }
        catch (Exception)
        {
            return Contains(DateTimeOffset.UtcNow);
        }
    }
}
