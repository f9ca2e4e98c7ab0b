/*
 * Finds parts of the inspector by what the author sees, a caption or an icon, and clicks through
 * its menus and pickers for the derived tests. Each lookup searches the current panel anew, so it
 * follows the selection.
 */
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Inspector;
using Rollendra.Game.Tests.Editor;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Tests.Inspector;

/// <summary>A simulated author who edits the blocks of a new level in the inspector.</summary>
public abstract class InspectorTest : PanelTest
{
    protected static InspectorUi Panel => InspectorUi.Instance;

    protected static IReadOnlyList<AttributeRow> Rows => Panel.GetComponentInChildren<AttributeMode>()!.Rows;

    /// <summary>
    /// Takes the first row with this caption and throws if there is none.
    /// </summary>
    protected static AttributeRow Row(string caption) => Rows.First(row => row.Label.Label.Text == caption);

    protected static ComponentLabel Section(string name) =>
        Panel.GetComponentsInChildren<ComponentLabel>().First(head => head.ComponentName == name);

    /// <summary>
    /// The index counts the boxes within the row from 0, so index 2 of a vector is its z.
    /// </summary>
    protected static InputBox Box(string caption, int index = 0) => Row(caption).GetComponentsInChildren<InputBox>()[index];

    protected static OldButton FindButton(Component around, string icon) =>
        around.GetComponentsInChildren<OldButton>().First(button => button.Icon == icon);

    protected void ChooseOption(OptionsLabel label, string option)
    {
        User.Click(FindButton(label, GoogleIcons.more_vert));
        User.Click(option);
    }

    protected void AddFragment(string name)
    {
        User.Click(FindButton(Panel, GoogleIcons.list));
        User.Click(name);
    }

    protected void Pick(Component around, string entry)
    {
        User.Click(around.GetComponentInChildren<PickerField>()!);
        User.Click(entry);
    }

    /// <summary>Confirms the open dialog with its last button. Its check mark may also be in the dialog's list.</summary>
    protected void Confirm() => User.Click(SceneManager.FindAll<Dialog>().Last().Actions[^1]);

    /// <summary>
    /// Serializes the block as it is now, so no saving is needed first. Returns null if the key
    /// isn't stored.
    /// </summary>
    protected static string? Stored(SceneObject block, string key) =>
        new LevelSerializer().CreateBlock(block.Transform).Attributes.GetValueOrDefault(key);
}
