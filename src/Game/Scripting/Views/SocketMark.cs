using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using SkiaSharp;

namespace Rollendra.Game.Scripting;

/// <summary>The symbol of a socket, also drawn at the ends of lines: a dot for data links, and an arrowhead for run links.</summary>
public sealed class SocketMark : Graphic
{
    private const float Radius = 12;
    private const float CollarRadius = 17;

    /// <summary>Larger than for data links, because the arrowhead is larger than the dot.</summary>
    private const float RunCollarRadius = 20;

    /// <summary>Width and height of the element. They are larger than the symbol, so that it's easy to click.</summary>
    private const float Side = 52;

    private static readonly SKPath arrowhead = MakeArrowhead();

    private bool isRun;
    private bool hasCollar;

    /// <param name="collar">Whether there is a dark disc behind the symbol, to separate it from the panel.</param>
    public static SocketMark Create(bool isRun, bool collar)
    {
        var mark = Widgets.Element<SocketMark>().At(Corner.Center, 0, 0, Side, Side);
        mark.isRun = isRun;
        mark.hasCollar = collar;
        return mark;
    }

    protected override void Paint(Painter painter, Vector2 size)
    {
        var canvas = painter.Canvas;
        canvas.Translate(size.x / 2, size.y / 2);
        if (hasCollar) canvas.DrawCircle(0, 0, isRun ? RunCollarRadius : CollarRadius, painter.Fill(Style.Editor0));
        if (isRun) canvas.DrawPath(arrowhead, painter.Fill(Color));
        else canvas.DrawCircle(0, 0, Radius, painter.Fill(Color));
    }

    private static SKPath MakeArrowhead()
    {
        using var builder = new SKPathBuilder();
        builder.AddPoly([new SKPoint(-11, -16), new SKPoint(17, 0), new SKPoint(-11, 16)], true);
        return builder.Detach();
    }
}
