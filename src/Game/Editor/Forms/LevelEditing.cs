using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Lets the author edit the settings of the open level, and stores them together with its blocks.</summary>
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

    /// <summary>Saves the open blocks and the edited settings, and opens the level again.</summary>
    private static void Save(BuilderManager builder, Level edited)
    {
        var catalogue = builder.DataLayer.LevelManager;
        var (campaign, level) = catalogue.Find(builder.Level!) ?? throw new IOException($"Level [{builder.Level!.Name}] is gone.");

        // Blocks that could not be loaded stay on the disk as they are.
        if (builder.IsLoaded) builder.SaveCurrentSection();
        var bookmark = EditorBookmark.Of(builder);
        Write(catalogue, level, edited);
        try
        {
            if (edited.Name != level.Name) Rename(catalogue, campaign, level, edited.Name!);
        }
        finally
        {
            // The open section still refers to the level's old folder, so it has to be loaded again.
            catalogue.Load();
            builder.Load(level, builder.Section);
            if (bookmark is not null) (bookmark with { LevelPath = builder.Level!.Path }).Restore(builder);
        }
    }

    /// <summary>If writing fails, the record gets its old values back, because the author may still cancel.</summary>
    private static void Write(LevelManager catalogue, Level level, Level edited)
    {
        var original = new Level();
        CopySettings(from: level, to: original);
        CopySettings(from: edited, to: level);
        try
        {
            catalogue.Save(level, refresh: false);
        }
        catch
        {
            CopySettings(from: original, to: level);
            throw;
        }
    }

    /// <summary>Copies what the form can change, except for the name.</summary>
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

    /// <summary>Renames the level's folder and its entry in the campaign: both or neither.</summary>
    private static void Rename(LevelManager catalogue, Campaign campaign, Level level, string name)
    {
        var entry = campaign.AllLevels.First(entry => entry.Level == level);
        var oldName = entry.Name;
        var oldPath = level.RelativePath!;
        entry.Name = catalogue.RenameLevel(level, name, refresh: false);
        try
        {
            if (!campaign.IsMisc) catalogue.Save(campaign, refresh: false);
        }
        catch
        {
            // Moves the level back. Under a name that its campaign doesn't know, it would lose its chapter and its times.
            level.Storage!.Move($"{campaign.RelativePath}/{entry.Name}", oldPath);
            entry.Name = oldName;
            throw;
        }
    }
}
