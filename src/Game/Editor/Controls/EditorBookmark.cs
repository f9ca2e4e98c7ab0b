using Rollendra.Engine.Editing;

namespace Rollendra.Game.Editor;

/// <summary>Selection and camera position in a level. Restored when the user returns from a test race, a script or a group.</summary>
public sealed record EditorBookmark(string? LevelPath, string? SelectedGuid, EditorCamera.Viewpoint Viewpoint)
{
    /// <summary>The bookmark to restore when the editor's scene is loaded again.</summary>
    private static EditorBookmark? remembered;

    static EditorBookmark() => Application.Ended += static () => remembered = null;

    /// <summary>Returns null if a group is open: the editor always reopens the level itself, which has other coordinates.</summary>
    public static EditorBookmark? Of(BuilderManager builder)
    {
        if (builder is not { IsLoaded: true, IsRoot: true }) return null;

        var guid = builder.SelectedPrefab.Value is { } selected ? builder.PrefabProvider.GuidManager.GetGuid(selected) : null;
        return new EditorBookmark(builder.Level!.Path, guid, builder.tools.Camera.CurrentViewpoint);
    }

    /// <summary>Call this before the editor's scene is replaced by another one.</summary>
    public static void Remember(BuilderManager builder) => remembered = Of(builder) ?? builder.ViewBeforeGroup;

    /// <summary>Call this when the editor's scene has been loaded again.</summary>
    public static void RestoreRemembered(BuilderManager builder)
    {
        remembered?.Restore(builder);
        remembered = null;
    }

    /// <summary>Restores the selection and the camera. Does nothing if another level or a group is open.</summary>
    public void Restore(BuilderManager builder)
    {
        if (builder is not { IsLoaded: true, IsRoot: true } || LevelPath != builder.Level!.Path) return;

        builder.SelectedPrefab.Value = SelectedGuid is { } guid ? builder.PrefabProvider.GuidManager.GetGameObject(guid) : null;
        builder.tools.Camera.CurrentViewpoint = Viewpoint;
    }
}
