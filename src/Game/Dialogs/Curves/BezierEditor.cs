using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Dialogs;

/// <summary>Edits the points of a curve as numbers beside its plot. Changes the given curve, not a copy. Needs a fixed height.</summary>
public sealed class BezierEditor : Component, IView
{
    private readonly UiTheme theme = UiTheme.Current;
    private readonly List<BezierPointUi> rows = [];
    private ColumnLayout bezierPointUiContainer = null!;
    private PlotBezier plotBezier = null!;

    public BezierCurve Curve
    {
        get => plotBezier.Curve;
        set
        {
            plotBezier.Curve = value;

            // Reuse existing rows, so that the focus and the scroll position don't change.
            while (rows.Count > value.pointCount)
            {
                rows[^1].SceneObject.Destroy();
                rows.RemoveAt(rows.Count - 1);
            }

            while (rows.Count < value.pointCount) rows.Add(MakeRow());
            for (var i = 0; i < rows.Count; i++)
            {
                rows[i].Value = value[i];
                rows[i].CanBeDeleted = rows.Count > BezierCurve.MinPoints;
            }
        }
    }

    void IView.Build() => this.AsRow(gap: Space.Small,
        Scroll(bezierPointUiContainer = Column().Padded(new Padding(0, 0, Space.Small, 0))).Stretching().Sized(flexibleHeight: 1),
        plotBezier = Element<PlotBezier>().Stretching(0.8f).Sized(flexibleHeight: 1));

    /// <summary>Creates the row that edits one point of the curve.</summary>
    private BezierPointUi MakeRow()
    {
        var row = bezierPointUiContainer.Add(View<BezierPointUi>(theme));
        row.OnAdd += () =>
        {
            var insertAt = rows.IndexOf(row) + 1;
            ReplacePoints([.. Curve.Points[..insertAt], row.Value, .. Curve.Points[insertAt..]]);
        };
        row.OnDelete += () =>
        {
            var index = rows.IndexOf(row);
            ReplacePoints([.. Curve.Points[..index], .. Curve.Points[(index + 1)..]]);
        };
        row.OnValueChanged += point =>
        {
            Curve[rows.IndexOf(row)] = point;
            plotBezier.Curve = Curve;
        };
        return row;
    }

    private void ReplacePoints(BezierPoint[] points)
    {
        Curve.Points = points;

        // Setting the same curve again updates the rows and the plot.
        Curve = Curve;
    }
}
