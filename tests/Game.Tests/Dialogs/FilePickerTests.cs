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
    public void A_folder_is_listed_by_its_patterns_and_only_its_own_files_can_be_chosen()
    {
        foreach (var name in new[] { "a.json", "z.rpl", "b.rpl", "c.txt", "../outside.rpl" })
            SafeFile.Write(Path.Combine(Folder, name), "");
        var picker = Page.Add(View<SimpleFilePicker>());
        picker.extensionFilter = "*.rpl, *.json";
        picker.Path = Folder;
        Assert.Equal(["b.rpl", "z.rpl", "a.json"], picker.Field.List.Value);

        var chosen = new PropertyBinding<string?>();
        chosen.BindProperty(picker);
        User.Click("NONE");
        User.Click("z.rpl");
        Assert.Equal(Path.Combine(Folder, "z.rpl"), chosen.Value);
        Assert.True(User.Sees("z.rpl"));

        File.Delete(chosen.Value!);
        picker.Refresh();
        Assert.Null(chosen.Value);
        picker.File = "../outside.rpl";
        Assert.Null(picker.Value);

        picker.File = "b.rpl";
        picker.Path = Path.Combine(Folder, "missing");
        Assert.Equal((null, Folder), (picker.Value, picker.Path));
    }

    [Fact]
    public void Browsing_starts_beside_the_value_and_a_cancelled_dialog_changes_nothing()
    {
        var sound = Path.Combine(Folder, "sounds", "gate.ogg");
        SafeFile.Write(sound, "");
        var picker = Page.Add(View<EditorFilePicker>(UiTheme.Work));
        picker.DefaultPath = Folder;
        var answers = new Queue<string?>([sound, null, Folder]);
        List<string> starts = [];
        List<string?> heard = [];
        picker.OnValueChanged += heard.Add;
        picker.Ask = start =>
        {
            starts.Add(start);
            return Task.FromResult(answers.Dequeue());
        };

        User.Click(GoogleIcons.folder);
        User.Click(GoogleIcons.folder);
        User.Find(Path.Combine("sounds", "gate.ogg"));
        User.Click(GoogleIcons.folder);
        User.Find(Folder);
        User.Click(GoogleIcons.close);
        Assert.Equal([sound, Folder, null], heard);
        Assert.Equal([Folder, Path.GetDirectoryName(sound)!], starts.Distinct());
    }

    [Fact]
    public void The_user_is_told_of_a_folder_that_cannot_be_shown()
    {
        var missing = Path.Combine(Folder, "gone", "level.json");
        Desktop.OpenFolder(missing);
        User.Find($"THE FOLDER DOESN'T EXIST.\n\n{missing}");
    }
}
