namespace Rollendra.Game.Data;

/// <summary>The world outside the game, as stored in "Settings/Services.json". What has no address is neither asked nor offered.</summary>
public sealed class Services
{
    /// <summary>An origin such as "https://workshop.example"; plain http only for this machine.</summary>
    public string WorkshopAddress = "";

    /// <summary>The host name of a public time server. Without one the device's clock counts.</summary>
    public string TimeServerHost = "";
    public string StorePage = "";
    public string CommunityInvite = "";

    /// <summary>Unlocks the skin "Discord".</summary>
    public string DiscordCode = "ZUMB4XEK";

    /// <summary>Unlocks the skin "Youtube".</summary>
    public string YoutubeCode = "QIDR9HAJ";
}
