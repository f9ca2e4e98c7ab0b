using Rollendra.Engine.App;
using Rollendra.Engine.Editing;

namespace Rollendra.Game.Editor;

/// <summary>Where the author was working when he went to race his level or to edit a script; he comes back to that place.</summary>
public sealed record EditorBookmark(string? LevelPath, string? SelectedGuid, EditorCamera.Viewpoint Viewpoint)
{
    private static EditorBookmark? left;

    static EditorBookmark() => Application.Ended += static () => left = null;

    /// <summary>The editor always opens on the level itself, where a place within a group means nothing.</summary>
    public static void Leave(BuilderManager builder)
    {
        left = null;
        if (builder is not { IsLoaded: true, IsRoot: true }) return;

        var guid = builder.SelectedPrefab.Value is { } selected ? builder.PrefabProvider.GuidManager.GetGuid(selected) : null;
        left = new EditorBookmark(builder.Level!.Path, guid, builder.tools.Camera.Standing);
    }

    public static void Return(BuilderManager builder)
    {
        var mark = left;
        left = null;
        if (mark is null || !builder.IsLoaded || mark.LevelPath != builder.Level!.Path) return;

        builder.SelectedPrefab.Value = mark.SelectedGuid is { } guid ? builder.PrefabProvider.GuidManager.GetGameObject(guid) : null;
        builder.tools.Camera.Standing = mark.Viewpoint;
    }
}
