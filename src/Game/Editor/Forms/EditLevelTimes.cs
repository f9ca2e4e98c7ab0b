using System.Globalization;
using Rollendra.Engine.Ui;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Part of a form that edits a level's time limit and medal times. The value is null if the level has none.</summary>
public sealed class EditLevelTimes : Form<LevelTimes?>, IView
{
    private static readonly MedalType[] medals =
        [MedalType.Bronze, MedalType.Silver, MedalType.Gold, MedalType.Platinum, MedalType.Special];

    private LevelTimes? value;
    private InputBox time = null!;

    /// <summary>Contains indices into the medal times. The times themselves aren't unique: they are -1 for disabled medals.</summary>
    private ListView medalTimes = null!;
    private Component fields = null!;
    private OldButton editTime = null!;
    private OldButton createTimes = null!;
    private OldButton deleteTimes = null!;

    public override LevelTimes? Value
    {
        get => value;
        set
        {
            this.value = Utils.CloneJson(value);
            ValueFormatter.Apply(time, value?.Time);
            Show();
        }
    }

    private int? ChosenIndex => medalTimes.Values.Value.FirstOrDefault() as int?;

    void IView.Build()
    {
        this.AsColumn(gap: 0, FormSection("TIMES",
            fields = Column(
                FormLine("TIME LIMIT", time = View<InputBox>()),
                Row(gap: 0, [.. medals.Select(MakeMedalName)]),
                medalTimes = ListView.Choice()),

            // The buttons to create and to delete times share a place. WhenClickedOnce keeps a double click from clicking both.
            createTimes = EditorButton(GoogleIcons.add).Named("Create Times").WithTooltip("Add times")
                .WhenClickedOnce(() => Value = LevelTimes.Default),
            editTime = EditorButton(GoogleIcons.edit).Named("Edit Time").WithTooltip("Change the chosen medal time").WhenClicked(EditTime),
            deleteTimes = EditorButton(GoogleIcons.delete).Named("Delete Times")
                .WithTooltip("Remove all times").WhenClickedOnce(() => Value = null)));
        medalTimes.CreateRow = () => ListViewItem.Segment(TimeAt).Stretching();
        time.SceneObject.AddComponent<InputBoxFloatFormatter>();
        time.AsFloat().OnValueChanged += limit => value!.Time = limit;
        medalTimes.Values.OnValueChanged += _ => editTime.Interactable = ChosenIndex is not null;
        Show();
    }

    private static Label MakeMedalName(MedalType medal) =>
        Caption($"{medal}".ToUpperInvariant()).With(label => label.Align = TextAlign.Center).Shrinking().Stretching().Sized(height: 28);

    private string TimeAt(object? index) => value!.MedalTimes[(int)index!].ToString(CultureInfo.InvariantCulture);

    /// <summary>Shows the times or, if there are none, the button that adds some.</summary>
    private void Show()
    {
        // The list contains indices, which may be the same as before. Clear it first, because rows only update their text for new items.
        medalTimes.As<int>().List.Value = [];
        medalTimes.As<int>().List.Value = Enumerable.Range(0, value?.MedalTimes.Count ?? 0);
        editTime.Interactable = false;
        createTimes.SceneObject.Active = value is null;
        foreach (var part in new[] { fields, editTime, deleteTimes }) part.SceneObject.Active = value is not null;
    }

    private async Task EditTime()
    {
        if (ChosenIndex is not { } index) return;
        var times = value!.MedalTimes;
        var box = View<InputBox>();
        box.AsFloat().Value = times[index];

        // The validator's limit is 0 by default, so this only refuses negative times.
        box.AddValidator<RangeValidator>().type = RangeValidator.Type.GreaterThanOrEqualTo;

        var dialogs = DialogUiManager.Instance;
        var agreed = await dialogs.BuilderYesNoAsync(GoogleIcons.edit, "edit", null, box.Transform, DialogUiManager.FocusOn(box));
        if (!agreed || !IsAlive) return;
        if (box.ErrorText is { } errorText)
        {
            await dialogs.BuilderOkAsync(GoogleIcons.warning, "Warning", errorText);
            return;
        }

        var entered = box.AsFloat().Value;
        if (times.Contains(entered))
        {
            await dialogs.BuilderOkAsync(GoogleIcons.warning, "Warning", "This time already exist.");
            return;
        }

        // SpecialTime is a copy of the special medal's time. Without this update, the old time would be added again on loading.
        if (value.SpecialTime != 0 && value.SpecialTime == times[index]) value.SpecialTime = entered;
        times[index] = entered;
        value.MedalTimes = [.. times.OrderDescending()];
        Show();
    }
}
