using Rollendra.Engine.Scene;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Tests.Editor;

/// <summary>A simulated author who fills in the editor's forms.</summary>
public abstract class EditorFormTest : PanelTest
{
    protected static LevelManager Catalogue => Context.Instance.LevelManager;

    protected static List<Dialog> Dialogs => [.. SceneManager.FindAll<Dialog>().Where(dialog => dialog.IsOpen)];

    protected static T Find<T>() where T : class => SceneManager.Find<T>()!;

    protected void Fill(string caption, string text) => User.Fill(User.FindBeside<InputBox>(caption), text);

    /// <summary>Clicks the first field, and gets to the others with Tab.</summary>
    protected void FillInTurn(string firstCaption, params string[] texts)
    {
        Fill(firstCaption, texts[0]);
        foreach (var text in texts[1..])
        {
            User.Press(Engine.Input.KeyCode.Tab);
            User.Type(text);
        }
    }

    protected void Confirm() => User.Click(GoogleIcons.check);

    protected void AnswerYes() => User.Click(Dialogs[^1].Actions[1]);

    protected void AnswerNo() => User.Click(Dialogs[^1].Actions[0]);

    /// <summary>Tries to save while a folder blocks the file's path, and closes the error message.</summary>
    protected void SaveWithBlockedFile(string file)
    {
        LoggedErrors.Expect("Exception");
        var backup = File.Exists(file) ? Path.Combine(Context.UserRootPath, "aside") : null;
        if (backup is not null) File.Move(file, backup);
        Directory.CreateDirectory(file);
        User.Click("SAVE");
        User.Find("SAVE FAILED");
        Directory.Delete(file);
        if (backup is not null) File.Move(backup, file);
        Confirm();
    }

    /// <summary>Loads the catalogue and the open level again from the disk.</summary>
    protected void ReloadFromDisk()
    {
        Catalogue.Reload();
        Builder.Reload();
    }

    /// <summary>Makes a campaign with new levels, and opens the first.</summary>
    protected Campaign OpenCampaign(params string[] levels)
    {
        var campaign = Catalogue.CreateCampaign();
        foreach (var name in levels)
        {
            var level = Catalogue.CreateLevel(campaign).Level;
            campaign.Other[^1].Name = Catalogue.RenameLevel(level, name, refresh: false);
            Catalogue.Save(campaign, refresh: true);
        }

        Builder.Load(campaign.Other[0].Level!, "root");
        return campaign;
    }
}
