/*
 * Makes columns of buttons, each of which opens a dialog, a toast or a desktop window when
 * clicked. Two helpers connect the buttons to the gallery's report line: Asks awaits a task and
 * reports its result, and Runs hands out callbacks that each report a fixed answer. Nothing is
 * opened while the sheet is built; the lambdas run at the click, and most create their content
 * anew each time. Bodies that belong to the editor's look are built with the editor theme made
 * current, whatever theme the sheet has.
 */
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Core.GoogleIcons;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>A button for each form of the dialogs and toasts.</summary>
internal sealed class DialogSheet(WidgetGallery gallery)
{
    private const string Question = "Do you want to install following community campaign?";
    private const float ToastSeconds = 2;

    private static readonly string[] actions = ["edit", "delete", "reset progress"];

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    /// <summary>
    /// The texts are generated while somebody enumerates them, so Blocks.Take(30) makes 30 texts
    /// and not 10,000.
    /// </summary>
    private static IEnumerable<string> Blocks => Enumerable.Range(1, 10_000).Select(number => $"Block {number}");

    /// <summary>
    /// Static, to fit the build function of the gallery's sheets, while the instance carries the
    /// gallery for the button helpers.
    /// </summary>
    public static Component Build(WidgetGallery gallery)
    {
        var sheet = new DialogSheet(gallery);
        return WidgetGallery.Columns(sheet.Plain(), sheet.Awaited(), sheet.EditorLook(), sheet.Pickers(), sheet.Notices());
    }

    private ColumnLayout Plain() => Section("PLAIN",
        Runs("Show", tell => Dialogs.Show(
            save, "Save", "Keep the changes?", null, tell("yes"), tell("no"), tell("cancel"), "KEEP", "DISCARD", check, clear)),
        Runs("Ok", _ => Dialogs.Ok(info, "Info", "The texts are shown as given.")),
        Runs("YesNo", tell => Dialogs.YesNo(folder, "INSTALL", Question.ToUpperInvariant(), null, tell("yes"), tell("no"))),
        Runs("Error", _ => Dialogs.Error("Missing replay file.")),
        Runs("CheckError", _ => DialogUiManager.CheckError(null, Fail)),
        Runs("Two dialogs", tell =>
        {
            // Both dialogs open within one click, so the second has to cope with a first one that
            // is still unanswered.
            Dialogs.YesNo(looks_one, "FIRST", "LIES BENEATH THE SECOND", null, tell("first yes"), tell("first no"));
            Dialogs.Show(looks_two, "SECOND", yes: tell("second"), yesIcon: check, width: 400);
        }),
        Asks("While paused", async () =>
        {
            // With the scale at 0 the game's time stands still, so the dialog has to open, react
            // and close without it. The scale goes back to 1 after the answer; the assignment is
            // also the lambda's result, so the line reports 1.
            Clock.Scale = 0;
            await Dialogs.OkAsync(pause, "paused");
            return Clock.Scale = 1;
        }));

    /// <summary>
    /// These forms return a task instead of taking callbacks. ShowAsync yields an object, of which
    /// the message is reported; a null result becomes "none".
    /// </summary>
    private ColumnLayout Awaited() => Section("AWAITED",
        Asks("ShowAsync", async () => (await Dialogs.ShowAsync(palette, "COLOUR", null, null, static () => { },
            new(message: "GREY"), new(star, "RED", background: Style.AlertRed)))?.message),
        Asks("OkAsync", () => Dialogs.OkAsync(message: "The background agrees too.")),
        Asks("YesNoAsync", () => Dialogs.YesNoAsync(folder, "install", Question)),
        Asks("YesNoCancelAsync", () => Dialogs.YesNoCancelAsync(save, "save", "Keep the changes?")),
        Asks("Delete", () => Dialogs.Delete("delete", "Are you sure you want to delete this level?")),
        Asks("WarningAsync", () => Dialogs.WarningAsync("The level has no goal.")),
        Asks("WarningYesNoCancel", () => Dialogs.WarningYesNoCancelAsync("Leave without saving?")),
        Asks("ErrorAsync", () => Dialogs.ErrorAsync("Missing replay file.")),
        Asks("TextAsync", () => Dialogs.TextAsync(save, "save replay", "replay")));

    private ColumnLayout EditorLook() => Section("EDITOR LOOK",
        Asks("BuilderOkAsync", () => Dialogs.BuilderOkAsync(message: "The level is saved.")),
        Asks("BuilderYesNoAsync", () => Dialogs.BuilderYesNoAsync(delete, "delete", "Delete this block?")),
        Asks("BuilderYesNoCancel", () => Dialogs.BuilderYesNoCancelAsync(save, "save", "Keep the changes?")),
        Asks("TextBuilderAsync", () => Dialogs.TextBuilderAsync(edit, "script name", "New Script")),
        Runs("editorBody", tell => Dialogs.editorBody(edit, "edit level", Rows(3), tell("yes"), tell("no"), true, "save", "cancel")),
        Runs("EmptyBuilderDialog", tell =>
        {
            // The body has no buttons of its own that close it, so the answer hangs on a click on
            // the background.
            var dialog = Dialogs.EmptyBuilderDialog(list, "click beside it", Rows(3));
            dialog.OnBackgroundClicked += dialog.Closing(tell("closed"));
        }),
        Asks("BuilderBodyAsync", () => Dialogs.BuilderBodyAsync(list, "growing body", GrowingRows(), "save", "cancel")),
        Asks("SaveBuilderAsync", () => Dialogs.SaveBuilderAsync("speed", "save", "cancel", View<Slider>(UiTheme.Editor))),
        Asks("BuilderAutoBind", async () =>
        {
            // Each click starts with fresh defaults. The report appends the record's generated
            // text, such as "Settings { Name = Circle, ... }", and so shows which properties the
            // dialog has written.
            var settings = new Settings();
            return $"{await Dialogs.BuilderAutoBind(settings, tune, "generated")}, {settings}";
        }));

    private ColumnLayout Pickers() => Section("PICKERS",
        Asks("OptionsDialog", () => Dialogs.OptionsDialog(actions, more_vert, "more options")),
        Asks("Scrolling options", () => Dialogs.OptionsDialog(Blocks.Take(30), list, "blocks", text => text, 700, 600, scroll: true)),
        Asks("BuilderOptionsDialog", () => Dialogs.BuilderOptionsDialog(actions, more_vert, "more options")),
        Asks("BuilderMultiselect", () => Dialogs.BuilderMultiselectAsync(add, "add", "What kind?", true, "race", "arena", "menu")),
        Asks("FilterDialog", () => Dialogs.FilterDialog(Blocks)),
        Asks("FilterDialogOld", () => Dialogs.FilterDialogOld(Enum.GetValues<DayOfWeek>(), day => $"On {day}")),
        Asks("ContextDialog", () => Dialogs.ContextDialog(actions, position: Mouse.Position)),
        Asks("In each corner", async () =>
        {
            // The four menus open one after another, each after the former is answered. The list
            // can hold nulls, and the gallery prints it in brackets with "none" for each null.
            List<string?> answers = [];
            foreach (var corner in new[] { Corner.TopLeft, Corner.TopRight, Corner.BottomRight, Corner.BottomLeft })
                answers.Add(await Dialogs.ContextDialog(actions, position: corner * new Vector2(Screen.Width, Screen.Height)));
            return answers;
        }),
        Runs("QuickPicker", tell =>
        {
            // The picker has to exist before its swatches, because each swatch closes it on a
            // click.
            var picker = View<QuickPicker>();
            // Select counts from 0, so the first swatch reports "colour 1".
            OldButton Swatch(Color color, int index) =>
                RoundButton(check, look: new ButtonLook(color, Color.White)).WhenClicked(picker.Closing(tell($"colour {index + 1}")));
            picker.Show(Row([.. Style.Players.Select(Swatch)]).Padded(Space.Medium).Transform);
        }));

    private ColumnLayout Notices() => Section("NOTICES",
        Runs("Four lanes", tell =>
        {
            // Each lane gets its own answer, so the report tells which toast has called back.
            Toasts.Instance.Left.Show(info, "left", "A click runs once.", ToastSeconds, callback: tell("left"));
            Toasts.Instance.Right.Show(star, "right", "Skin unlocked", ToastSeconds, callback: tell("right"));
            Toasts.Instance.Top.Show(flag, "top", "Secret found", ToastSeconds, callback: tell("top"));
            Toasts.Instance.Bottom.Show(keyboard, "bottom", "Use the arrows", ToastSeconds, callback: tell("bottom"));
        }),
        Runs("Two on one lane", _ =>
        {
            // Both go to the same lane within one click, so the second arrives while the first is
            // still showing.
            Toasts.Instance.Left.Show(looks_one, "first", "The second one waits.", ToastSeconds);
            Toasts.Instance.Left.Show(looks_two, "second", null, ToastSeconds);
        }),
        Runs("LogError", _ => Toasts.LogError(null, Fail)),
        Runs("Open a link", _ => Desktop.OpenLink("https://example.org/Rollendra")),
        Runs("Open a folder", _ => Desktop.OpenFolder(Application.DataFolder)));

    private static ColumnLayout Section(string title, params Component[] buttons) =>
        Panel([Caption(title), .. buttons]).Padded(Space.Medium);

    /// <summary>
    /// Gives the button its looks but no action; Asks and Runs add that.
    /// </summary>
    private static OldButton Opener(string name) =>
        PushButton(null, name, style: Style.Caption, radius: Style.SliderRadius).Sized(height: 64).With(button => button.Depth = 4);

    /// <summary>
    /// The report comes when the task ends. Until then the line keeps its former text, and a task
    /// that throws never gets to the report.
    /// </summary>
    private OldButton Asks<T>(string name, Func<Task<T>> ask) => Opener(name).WhenClicked(async () => gallery.Tell(name, await ask()));

    /// <param name="open">Opens a dialog or toast. Its argument turns an answer into an action that reports this answer.</param>
    private OldButton Runs(string name, Action<Func<string, Action>> open) =>
        Opener(name).WhenClicked(() => open(answer => () => gallery.Tell(name, answer)));

    /// <summary>
    /// Thrown inside CheckError and LogError, which take this method as a delegate. The inner
    /// exception gives them a cause to deal with besides the outer message.
    /// </summary>
    private static void Fail() => throw new InvalidOperationException("outer", new IOException("inner"));

    private static Transform Rows(int count)
    {
        // The theme is current until this method returns, and the query is lazy. The spread in the
        // last statement runs it before that, so the rows get the editor's look. Returning the
        // query itself would create them in the theme of the caller.
        using var usage = UiTheme.Editor.MakeCurrent();
        var rows = Enumerable.Range(0, count).Select(_ => Row(Caption("NAME").Stretching(), View<InputBox>().Stretching(2)));
        return Column(gap: Space.Small, [.. rows]).Transform;
    }

    private static Transform GrowingRows()
    {
        using var usage = UiTheme.Editor.MakeCurrent();
        var body = Column(gap: Space.Small);
        // The click comes long after this method has given its theme back; the new rows fit
        // nevertheless, because Rows makes the editor theme current itself. Each click adds five
        // rows, so the open dialog has to adapt to a growing body.
        return body.Holds(PushButton(add, "FIVE MORE").WhenClicked(() => { body.Holds(Rows(5)); })).Transform;
    }

    /// <summary>
    /// Sample data for the generated dialog: a text, a number, a switch and a choice from fixed
    /// options. It is a record for the sake of its generated ToString, which the report uses.
    /// </summary>
    private sealed record Settings
    {
        [ConfigType]
        public string Name { get; set; } = "Circle";

        [ConfigType]
        public float MaxSpeed { get; set; } = 2.5f;

        [ConfigType]
        public bool Reverse { get; set; }

        /// <summary>
        /// The default has to be one of the options, here the last of the four.
        /// </summary>
        [ConfigType(IntOptions = [1, 2, 3, 4], OptionsControl = OptionsControlType.Switchbox)]
        public int Quarters { get; set; } = 4;
    }
}
