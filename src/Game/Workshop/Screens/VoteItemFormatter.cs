using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>Shows one of the two options of a vote: thumbs up (true) or thumbs down (false).</summary>
public sealed class VoteItemFormatter : ValueFormatter
{
    private static readonly Color voteUp = Style.Confirm;
    private static readonly Color voteDown = Style.AlertRed;

    /// <summary>Shows the icon, which is a character of the icon font.</summary>
    private Label text = null!;
    private HighLightFormatter highLightFormatter = null!;

    public static ListViewItem CreateRow()
    {
        var icon = Icon("", 48);
        var row = ListViewItem.Create(icon);
        var formatter = row.SceneObject.AddComponent<VoteItemFormatter>();
        formatter.text = icon;
        formatter.highLightFormatter = row.GetComponent<HighLightFormatter>()!;
        return row;
    }

    public override void OnValueChanged(object? value)
    {
        text.Text = value is true ? GoogleIcons.thumb_up : GoogleIcons.thumb_down;
        highLightFormatter.OnBackgroundColor = value is true ? voteUp : voteDown;
    }
}
