using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Workshop;

/// <summary>Draws one of the two thumbs of a vote.</summary>
public sealed class VoteItemFormatter : ValueFormatter
{
    private static readonly Color voteUp = Style.Confirm;
    private static readonly Color voteDown = Style.Delete;

    private Label text = null!;
    private HighLightFormatter highLightFormatter = null!;

    public static ListViewItem CreateRow()
    {
        var thumb = Icon("", 48);
        var row = ListViewItem.Create(thumb);
        var formatter = row.SceneObject.AddComponent<VoteItemFormatter>();
        formatter.text = thumb;
        formatter.highLightFormatter = row.GetComponent<HighLightFormatter>()!;
        return row;
    }

    public override void OnValueChanged(object? value)
    {
        text.Text = value is true ? GoogleIcons.thumb_up : GoogleIcons.thumb_down;
        highLightFormatter.OnBackgroundColor = value is true ? voteUp : voteDown;
    }
}
