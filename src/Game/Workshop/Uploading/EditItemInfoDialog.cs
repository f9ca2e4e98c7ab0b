using Rollendra.Game.Dialogs;
using Rollendra.Game.Editor;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>The form in which the user edits the thumbnail, name, description and tags of a packed item.</summary>
public sealed class EditItemInfoDialog : Component, IView
{
    private TexturePicker previewField = null!;
    private InputBox nameField = null!;
    private InputBox descriptionField = null!;
    private Chips tagsField = null!;

    private IUiBinding<IEnumerable<string>> Tags => tagsField.Cast<string>();

    /// <summary>Shows the form in a dialog. Returns the edited info, or null if the user cancels.</summary>
    /// <param name="contentPath">The folder of the packed item.</param>
    public async Task<ItemInfo?> Show(ItemInfo info, string contentPath)
    {
        previewField.FileScope = contentPath;
        previewField.Value = info.ThumbnailPath;
        nameField.Value = info.Name ?? "";
        descriptionField.Value = info.Description ?? "";
        Tags.Value = info.Tags;
        if (!await DialogUiManager.Instance.BuilderYesNoAsync(GoogleIcons.edit, "upload", body: Transform)) return null;

        info.ThumbnailPath = previewField.Value;
        info.Description = descriptionField.Value;
        info.Name = nameField.Value;
        info.Tags = [.. Tags.Value];
        return info;
    }

    void IView.Build() => this.AsColumn(gap: Space.Tiny,
        Caption("THUMBNAIL"),
        previewField = View<TexturePicker>(),
        Caption("NAME"),
        nameField = View<InputBox>(),
        Caption("DESCRIPTION"),
        descriptionField = View<InputBox>(),
        Row(Caption("TAGS").Stretching(), EditorButton(GoogleIcons.add).WithTooltip("Add a tag").WhenClicked(AddTag)),
        tagsField = View<Chips>());

    private async Task AddTag()
    {
        var tag = await DialogUiManager.Instance.TextBuilderAsync(GoogleIcons.edit, "Add Tag");
        if (!string.IsNullOrEmpty(tag)) Tags.Value = [.. Tags.Value, tag];
    }
}
