using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;

namespace Rollendra.Game.Shell;

/// <summary>Lays out a strip of square cells in as many lines as fit into this element's height.</summary>
public sealed class FilmStrip : Component
{
    public float size;
    public float padding;
    public int minLines = 1;

    /// <summary>-1 means no limit.</summary>
    public int maxLines = -1;
    public GridLayout? grid;
    public RectTransform? strip;

    protected override void OnEnable() => Fit();

    protected override void OnRectChanged() => Fit();

    protected override void Update()
    {
        // Distributes the cells over the lines: cells / lines, rounded up.
        if (grid is not null) grid.Columns = Math.Max(1, (grid.Transform.ChildCount + Lines - 1) / Lines);
    }

    private int Lines
    {
        get
        {
            var lines = (int)((this.Rect().Size.y - padding) / (padding + size));
            if (maxLines >= 0) lines = Math.Min(lines, maxLines);
            return Math.Max(lines, Math.Max(minLines, 1));
        }
    }

    private void Fit()
    {
        if (grid is null || strip is null) return;
        strip.SetSize(strip.Size.x, padding + (size + padding) * Lines);
        grid.CellSize = new Vector2(size, size);
        grid.Spacing = new Vector2(padding, padding);
    }
}
