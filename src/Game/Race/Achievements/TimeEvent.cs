namespace Rollendra.Game.Race;

/// <summary>A period, in Unix seconds, including both ends.</summary>
public sealed record TimeEvent(long start, long end)
{
    public bool Contains(DateTimeOffset time) => time.ToUnixTimeSeconds() >= start && time.ToUnixTimeSeconds() <= end;

    /// <summary>Asks the time server. If none is set or it doesn't answer, this device's clock decides.</summary>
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
