using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Shell;

/// <summary>Invites the player to the community the first few times that the menu opens. Does nothing if there is no link.</summary>
public static class CommunityInvitation
{
    private const float Seconds = 10;
    private const string Message = "Join rollendra community and unlock special skin. click here.";

    public static void Show()
    {
        if (Context.Settings.CommunityPromptTries <= 0 || Context.Services.CommunityInvite == "") return;
        Toasts.Instance.Left.Show(GoogleIcons.message, "COMMUNITY", Message, Seconds, independentUpdate: true, Accept);
        StoreTriesLeft(Context.Settings.CommunityPromptTries - 1);
    }

    private static void Accept()
    {
        StoreTriesLeft(0);
        Desktop.OpenLink(Context.Services.CommunityInvite);
    }

    private static void StoreTriesLeft(int tries)
    {
        Context.Settings.CommunityPromptTries = tries;
        Context.Instance.SettingsDataManager.Save();
    }
}
