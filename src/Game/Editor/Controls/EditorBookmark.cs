using Rollendra.Engine.Editing;

namespace Rollendra.Game.Editor;

/// <summary>Where the author was working before a race, a script or a group was opened. The editor returns to that place.</summary>
public sealed record EditorBookmark(string? LevelPath, string? SelectedGuid, EditorCamera.Viewpoint Viewpoint)
{
    /// <summary>Kept while another scene is open.</summary>
    private static EditorBookmark? remembered;

    static EditorBookmark() => Application.Ended += static () => remembered = null;

    /// <summary>Null while a group is open: the editor always reopens on the level, where a place in a group means nothing.</summary>
    public static EditorBookmark? Of(BuilderManager builder)
    {
        if (builder is not { IsLoaded: true, IsRoot: true }) return null;

        var guid = builder.SelectedPrefab.Value is { } selected ? builder.PrefabProvider.GuidManager.GetGuid(selected) : null;
        return new EditorBookmark(builder.Level!.Path, guid, builder.tools.Camera.CurrentViewpoint);
    }

    /// <summary>Call it before leaving the editor for another scene.</summary>
    public static void Remember(BuilderManager builder) => remembered = Of(builder);

    /// <summary>Call it when the editor is open again.</summary>
    public static void RestoreRemembered(BuilderManager builder)
    {
        remembered?.Restore(builder);
        remembered = null;
    }

    /// <summary>Does nothing if another level or a group is open.</summary>
    public void Restore(BuilderManager builder)
    {
        if (builder is not { IsLoaded: true, IsRoot: true } || LevelPath != builder.Level!.Path) return;

        builder.SelectedPrefab.Value = SelectedGuid is { } guid ? builder.PrefabProvider.GuidManager.GetGameObject(guid) : null;
        builder.tools.Camera.CurrentViewpoint = Viewpoint;
    }
}
