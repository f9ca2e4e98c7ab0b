namespace Rollendra.Game.Data;

/// <summary>Addresses of online services, stored in "Settings/Services.json". Services without one are neither used nor shown.</summary>
public sealed class Services
{
    /// <summary>An address such as "https://workshop.example". Only an address on this machine may start with "http:".</summary>
    public string WorkshopAddress = "";

    /// <summary>The host name of a public time server. If it is empty, the device's clock is used.</summary>
    public string TimeServerHost = "";
    public string StorePage = "";
    public string CommunityInvite = "";

    /// <summary>Unlocks the skin "Discord".</summary>
    public string DiscordCode = "ZUMB4XEK";

    /// <summary>Unlocks the skin "Youtube".</summary>
    public string YoutubeCode = "QIDR9HAJ";
}
