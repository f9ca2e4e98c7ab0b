namespace Rollendra.Game.Race;

/// <summary>A stretch of the calendar, in Unix seconds; both ends belong to it.</summary>
public sealed record TimeEvent(long start, long end)
{
    public bool Contains(DateTimeOffset time) => time.ToUnixTimeSeconds() >= start && time.ToUnixTimeSeconds() <= end;

    /// <summary>By the time server, and by this device's clock when there is none or it doesn't answer.</summary>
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
