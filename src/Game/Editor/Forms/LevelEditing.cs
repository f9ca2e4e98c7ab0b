using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Opens the form for the settings of the open level, and saves them together with its blocks.</summary>
public static class LevelEditing
{
    public static async Task Run(BuilderManager builder)
    {
        if (builder.Level is not { Writable: true } level)
        {
            await DialogUiManager.Instance.WarningAsync("This level can't be changed.");
            return;
        }

        await Widgets.View<EditLevelSettings>().Ask("level", level, store: edited => Save(builder, edited));
    }

    /// <summary>Saves the blocks of the open section and the edited settings. Then reloads the section.</summary>
    private static void Save(BuilderManager builder, Level edited)
    {
        var levelManager = builder.DataLayer.LevelManager;
        var (campaign, level) = levelManager.Find(builder.Level!) ?? throw new IOException($"Level [{builder.Level!.Name}] is gone.");

        // If the section failed to load, keep its file as it is.
        if (builder.IsLoaded) builder.SaveCurrentSection();
        var bookmark = EditorBookmark.Of(builder);
        Write(levelManager, level, edited);
        try
        {
            if (edited.Name != level.Name) Rename(levelManager, campaign, level, edited.Name!);
        }
        finally
        {
            // Reload the section, because it still refers to the level's old folder.
            levelManager.Load();
            builder.Load(level, builder.Section);
            if (bookmark is not null) (bookmark with { LevelPath = builder.Level!.Path }).Restore(builder);
        }
    }

    /// <summary>Saves the settings. If that fails, restores the old values in memory, because the user may then cancel the form.</summary>
    private static void Write(LevelManager levelManager, Level level, Level edited)
    {
        var original = new Level();
        CopySettings(from: level, to: original);
        CopySettings(from: edited, to: level);
        try
        {
            levelManager.Save(level, refresh: false);
        }
        catch
        {
            CopySettings(from: original, to: level);
            throw;
        }
    }

    /// <summary>Copies all values of the form except for the name, which <see cref="Rename"/> changes together with the folder.</summary>
    private static void CopySettings(Level from, Level to)
    {
        to.ThumbnailPath = from.ThumbnailPath;
        to.LevelType = from.LevelType;
        to.Author = from.Author;
        to.Description = from.Description;
        to.BackgroundColor = from.BackgroundColor;
        to.UiColor = from.UiColor;
        to.Locked = from.Locked;
        to.LockedHidden = from.LockedHidden;
        to.IsMenu = from.IsMenu;
        to.ThemePath = from.ThemePath;
        to.Effects = from.Effects;
        to.LevelTimes = from.LevelTimes;
    }

    /// <summary>Renames the level's folder and its entry in the campaign. If the second step fails, undoes the first one.</summary>
    private static void Rename(LevelManager levelManager, Campaign campaign, Level level, string name)
    {
        var entry = campaign.AllLevels.First(entry => entry.Level == level);
        var oldName = entry.Name;
        var oldPath = level.RelativePath!;
        entry.Name = levelManager.RenameLevel(level, name, refresh: false);
        try
        {
            if (!campaign.IsMisc) levelManager.Save(campaign, refresh: false);
        }
        catch
        {
            // Rename the folder back. Without a matching entry in the campaign, the level would lose its chapter and its times.
            level.Storage!.Move($"{campaign.RelativePath}/{entry.Name}", oldPath);
            entry.Name = oldName;
            throw;
        }
    }
}
