/*
 * Fills a page with working controls, grouped into sections, and connects them to the gallery's
 * report line. Each section method creates its controls, gives them a first value, and mostly
 * wraps them in Telling, which returns the control itself so that it can go straight into the
 * layout. Start values are set before the report is attached, so building a section does not
 * depend on reporting. Colours and sizes follow the theme that is current while Build runs, so the
 * caller must set that theme first.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>The controls in the current theme. The first switch disables all the others.</summary>
internal static class ControlSheet
{
    public static Component Build(WidgetGallery gallery)
    {
        var usable = View<SwitchToggle>().With(toggle => toggle.Value = true);
        // The order matters, because the layout below picks the sections by index: the last one,
        // with the list editor, goes under the pickers in the middle column, and the lists get a
        // column of their own.
        ColumnLayout[] sections = [Values(gallery), Displays(), Fields(gallery), Pickers(gallery), Lists(gallery), Editors(gallery)];
        // The switch sits in a section outside this array. Otherwise it would be disabled together
        // with the rest and could not be turned on again.
        usable.OnValueChanged += on => Array.ForEach(sections, section => section.AddCanvasGroup().Interactable = on);
        return WidgetGallery.Columns(
            Column(gap: Space.Medium, Section(null, Line("USABLE", usable)), sections[0], sections[1]),
            Column(gap: Space.Medium, sections[2], sections[3], sections[5]),
            Column(gap: Space.Medium, sections[4]));
    }

    private static ColumnLayout Values(WidgetGallery gallery)
    {
        var volume = View<BWSlider>().With(slider => slider.Value = 0.5f);
        var time = View<BWSlider>();
        // The range and the step come first, so that 60 is assigned when 30 to 300 already
        // applies.
        time.Min = 30;
        time.Max = 300;
        time.Step = 10;
        // In a .NET number format the quotes make the S literal, so 60 reads as "60 S".
        time.Format = "0' S'";
        time.updateOnMouseUp = true;
        time.Value = 60;
        // The maximum is raised to 10 before 3.5 is assigned, so that the value fits the range.
        var speed = View<Slider>().With(slider => slider.Max = 10).With(slider => slider.Value = 3.5f);
        var hints = View<SwitchToggle>();
        var grid = IconToggle.Create(GoogleIcons.grid_on);
        return Section("VALUES",
            Line("VOLUME", gallery.Telling(volume, "BWSlider", volume)),
            Line("ON RELEASE", gallery.Telling(time, "BWSlider", time)),
            Line("SPEED", gallery.Telling(speed, "Slider", speed)),
            Line("HINTS", gallery.Telling(hints, "SwitchToggle", hints)),
            Line("SNAPPING", Row(
                gallery.Telling(grid, "IconToggle", grid),
                IconToggle.Create(GoogleIcons.grid_on).With(toggle => toggle.Value = true))),
            Row(
                PushButton(GoogleIcons.play_arrow, "PLAY").Stretching().WhenClicked(() => gallery.Tell("Button", "play")),
                PushButton(GoogleIcons.check, "RESUME", ButtonLook.Confirm).Stretching()
                    .WhenClicked(() => gallery.Tell("Button", "resume"))));
    }

    private static ColumnLayout Displays()
    {
        var source = View<BWSlider>();
        var progress = View<ProgressBar>();
        var angle = View<AngleValue>();
        var dial = View<DirectionUi>().Sized(200, 200);
        // One slider drives three displays. A share of 0.6 gives 0.6 * 100 - 72.7 = -12.7 as the
        // angle, so negative values are covered too. The sine goes to x and the cosine to y, so 0
        // points along positive y and 0.25 along positive x.
        source.OnValueChanged += share =>
        {
            progress.Value = share;
            angle.Value = share * 100 - 72.7f;
            dial.Direction = new Vector2(MathF.Sin(share * MathF.Tau), MathF.Cos(share * MathF.Tau));
        };
        // Assigned after the handler is attached, so that the displays start with matching values.
        source.Value = 0.6f;
        return Section("DISPLAYS", Line("SOURCE", source), Line("PROGRESS", progress), Line("ANGLE", angle), Line("DIRECTION", dial));
    }

    private static ColumnLayout Fields(WidgetGallery gallery)
    {
        var name = View<InputBox>().With(box => box.Value = "Ring gate");
        var number = View<InputBox>();
        number.AddValidator<RangeValidator>().limit = 100;
        // The box is edited as text, while AsFloat offers it as a number. The report below uses
        // that view too, so it shows a number without quotes.
        number.AsFloat().Value = 12;
        var search = View<SearchBox>();
        return Section("FIELDS",
            Line("NAME", gallery.Telling(name, "InputBox", name)),
            Line("BELOW 100", gallery.Telling(number, "Number", number.AsFloat())),
            Line("SEARCH", gallery.Telling(search, "SearchBox", search)));
    }

    private static ColumnLayout Pickers(WidgetGallery gallery)
    {
        var day = View<Combobox>();
        // The report hangs on the typed binding that EnumBind returns, so it receives a DayOfWeek
        // and not an index or a text.
        day.EnumBind<DayOfWeek>().OnValueChanged += chosen => gallery.Tell("Combobox", chosen);
        // As wraps the view in a typed object. The wrapper takes the items and holds the value,
        // while its Backing is the component that goes into the layout.
        var block = View<Select>().As<string>();
        block.List.Value = Enumerable.Range(1, 300).Select(number => $"Block {number}");
        var font = View<SimpleFilePicker>();
        font.extensionFilter = "*.ttf, *.txt";
        font.Path = Path.Combine(Application.AssetsFolder, "fonts");
        var file = View<EditorFilePicker>();
        file.DefaultPath = Application.AssetsFolder;
        file.Value = Path.Combine(Application.AssetsFolder, "sounds", "interface", "tick.ogg");
        return Section("PICKERS",
            Line("DAY", day),
            Line("BLOCK", gallery.Telling(block.Backing, "Select", block.Value)),
            Line("FONT", gallery.Telling(font, "SimpleFilePicker", font)),
            Line("SOUND", gallery.Telling(file, "EditorFilePicker", file)));
    }

    private static ColumnLayout Lists(WidgetGallery gallery)
    {
        var quality = ListView.Choice();
        quality.EnumBind<QualityLevel>().OnValueChanged += chosen => gallery.Tell("Choice", chosen);
        var one = View<ListView>().As<string>();
        one.List.Value = ["Race", "Arena"];
        // The list is filled first, because the value has to be one of its items.
        one.Value.Value = "Race";
        var several = ListView.Ticks().As<string>();
        several.List.Value = ["Keyboard", "Gamepad 1", "Mouse"];
        several.Values.Value = ["Keyboard", "Mouse"];
        var tags = View<Chips>();
        tags.Value = ["Race", "Hard", "Four players", "Slides", "Long"];
        return Section("LISTS",
            quality,
            gallery.Telling(one.Backing, "ListView", one.Value),
            gallery.Telling(several.Backing, "Ticks", several.Values),
            gallery.Telling(tags, "Chips", tags),
            Tree(gallery).Sized(height: 6 * UiTheme.Current.FieldHeight));
    }

    private static TreeView Tree(WidgetGallery gallery)
    {
        // Lets the tree below be written as nested calls; a node without further arguments is a
        // leaf.
        static TreeViewNode<string> Node(string name, params TreeViewNode<string>[] children) => new(name, children);
        var tree = View<TreeView>().As<string>();
        tree.Values.Value = [Node("Start"), Node("Track", Node("Lane"), Node("Bend")), Node("Finish")];
        // Without a selected node the item is null, which the gallery shows as "none".
        tree.Selected.OnValueChanged += node => gallery.Tell("TreeView", node?.Item);
        return tree.Backing;
    }

    private static ColumnLayout Editors(WidgetGallery gallery)
    {
        var editor = View<ListEditor>().As<string>();
        editor.List.Value = ["Blue", "Green"];
        // The editor hands over a callback that takes the new item, so "Chapter" is added without
        // asking for a name.
        editor.OnCreateEvent += add => add("Chapter");
        // The event does not wait for the dialog. Forget lets the task run on, and the replacement
        // arrives through the callback.
        editor.OnEditEvent += (item, replace) => Rename(item, replace).Forget();
        return Section("LIST EDITOR", gallery.Telling(editor.Backing, "ListEditor", editor.List));
    }

    private static async Task Rename(string item, Action<string> replace)
    {
        // A null answer leaves the item as it is. Any other text, even an empty one, replaces it.
        if (await DialogUiManager.Instance.TextBuilderAsync(GoogleIcons.edit, "name", item) is { } name) replace(name);
    }

    /// <summary>In the theme `Paper`, the sections have the colour of the page instead of that of a panel.</summary>
    private static ColumnLayout Section(string? title, params Component[] content)
    {
        var theme = UiTheme.Current;
        // A null title puts null in the caption's place; the section with the switch uses this.
        return Panel([title is null ? null : Caption(title), .. content])
            .WithBackground(theme == UiTheme.Paper ? theme.Ground : theme.Panel);
    }

    /// <summary>
    /// The control's half stretches with weight 2, and the inner row keeps the control at the right
    /// edge, so the controls of a section line up whatever the length of their captions.
    /// </summary>
    private static RowLayout Line(string caption, Component control) =>
        Row(Text(caption).Shrinking().Stretching(), Row(control).Aligned(Corner.Right).Stretching(2));
}
