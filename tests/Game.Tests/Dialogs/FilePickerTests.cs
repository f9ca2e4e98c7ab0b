/*
 * Checks two file pickers and the message for a missing folder, using real files below the data
 * path of the test. The simple picker lists the matching files of one folder, while the editor's
 * picker asks for a path through a replaceable dialog function. Both report the chosen path as
 * their value, which becomes null when nothing valid is chosen.
 */
using Rollendra.Engine.App;
using Rollendra.Game.Core;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Xunit;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Tests.Dialogs;

public sealed class FilePickerTests : ScreenTest
{
    private string Folder => Path.Combine(Data.Path, "files");

    [Fact]
    public void A_picker_lists_the_files_that_match_its_patterns_and_accepts_none_from_outside_its_folder()
    {
        // "c.txt" matches no pattern, and "../outside.rpl" lands beside the folder instead of in
        // it.
        foreach (var name in new[] { "a.json", "z.rpl", "b.rpl", "c.txt", "../outside.rpl" })
            SafeFile.Write(Path.Combine(Folder, name), "");
        var picker = Page.Add(View<SimpleFilePicker>());
        picker.extensionFilter = "*.rpl, *.json";
        picker.Path = Folder;
        // The order of the patterns comes first, then the name: "a.json" is last because "*.json"
        // is the second pattern.
        Assert.Equal(["b.rpl", "z.rpl", "a.json"], picker.Field.List.Value);

        var chosen = new PropertyBinding<string?>();
        chosen.BindProperty(picker);
        User.Click("NONE");
        User.Click("z.rpl");
        Assert.Equal(Path.Combine(Folder, "z.rpl"), chosen.Value);
        Assert.True(User.Sees("z.rpl"));

        // The binding still holds the deleted file until the refresh, which finds it gone and
        // passes null on.
        File.Delete(chosen.Value!);
        picker.Refresh();
        Assert.Null(chosen.Value);
        picker.File = "../outside.rpl";
        Assert.Null(picker.Value);

        // A folder that doesn't exist offers no files, and doesn't replace the old path.
        picker.File = "b.rpl";
        picker.Path = Path.Combine(Folder, "missing");
        Assert.Equal((null, Folder), (picker.Value, picker.Path));
    }

    [Fact]
    public void Browsing_starts_in_the_default_folder_or_that_of_the_chosen_file_and_can_be_cancelled()
    {
        var sound = Path.Combine(Folder, "sounds", "gate.ogg");
        SafeFile.Write(sound, "");
        var picker = Page.Add(View<EditorFilePicker>(UiTheme.Editor));
        picker.DefaultPath = Folder;
        List<string?> changes = [];
        picker.OnValueChanged += changes.Add;
        List<string> startFolders = [];
        var choices = new Queue<string?>([sound, null, Folder]); // The user cancels the second dialog.
        picker.Ask = startFolder =>
        {
            startFolders.Add(startFolder);
            return Task.FromResult(choices.Dequeue());
        };

        User.Click(GoogleIcons.folder);
        User.Click(GoogleIcons.folder);
        // A file below the default folder is shown by its relative path, but the default folder
        // itself, chosen later, by its full path.
        User.Find(Path.Combine("sounds", "gate.ogg"));
        User.Click(GoogleIcons.folder);
        User.Find(Folder);
        User.Click(GoogleIcons.close);

        // Three dialogs and the click on "close" make three changes, not four, because the
        // cancelled dialog reports none. The final null comes from "close".
        Assert.Equal([sound, Folder, null], changes);

        // The second and the third dialog start in the folder of the chosen sound.
        Assert.Equal([Folder, Path.GetDirectoryName(sound)!], startFolders.Distinct());
    }

    [Fact]
    public void The_user_is_told_that_a_folder_does_not_exist()
    {
        var missing = Path.Combine(Folder, "gone", "level.json");
        Desktop.OpenFolder(missing);
        User.Find($"THE FOLDER DOESN'T EXIST.\n\n{missing}");
    }
}
