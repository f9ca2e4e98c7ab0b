using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Editor;

/// <summary>Makes a button open the dialog for the materials of the open level or group.</summary>
public static class EditMaterials
{
    public static OldButton Attach(OldButton button) => button.WhenClicked(Open);

    private static Task Open()
    {
        var builder = BuilderManager.Instance;
        if (builder.Level is null) return Task.CompletedTask;

        var grid = Widgets.View<MaterialEditor>();
        grid.ResourceManager = builder.ResourceManager;
        return DialogUiManager.Instance.BuilderOkAsync(GoogleIcons.edit, "materials",
            body: DialogUiManager.WrapList(grid.SceneObject), callback: dialog => dialog.Width = MaterialEditor.Width);
    }
}
