namespace Rollendra.Game.Blocks;

/// <summary>Stores whether the curve is closed, and its points. Each has two handles, their type, and a roll angle.</summary>
internal sealed class BezierCurveTransform : ITransformAttribute
{
    /// <summary>The number of parts in the text of a point. Older levels have no roll angle.</summary>
    private const int PiecesWithRoll = 5;
    private const int PiecesWithoutRoll = 4;

    /// <summary>Limited because the game often walks along the whole curve.</summary>
    private const int MaxPoints = 1000;

    public string Serialize(object? value, TransformContext? context)
    {
        var curve = (BezierCurve)value!;
        return (curve.close ? "True" : "False") + "|" + string.Join('|', curve.Points.Select(Write));
    }

    public object Deserialize(string value, TransformContext? context)
    {
        if (value == "") return new BezierCurve([]);

        // Older levels don't store whether the curve is closed; their curves are open.
        var pieces = value.Split('|');
        var hasFlag = bool.TryParse(pieces[0], out var isClosed);
        if (pieces.Length > MaxPoints + 1) throw new FormatException($"A curve has at most {MaxPoints} points.");
        var points = hasFlag ? pieces.Skip(1) : pieces;
        return new BezierCurve([.. points.Select(Read)]) { close = isClosed };
    }

    private static string Write(BezierPoint point) => string.Join("& ",
        Vector3Transform.SerializeVector3(point.Position),
        Vector3Transform.SerializeVector3(point.Handle1),
        Vector3Transform.SerializeVector3(point.Handle2),
        point.HandleType,
        NumberText.Write(point.NormalRotation));

    /// <summary>Reads a point: its position, two handles, their type and, in newer levels, the roll.</summary>
    private static BezierPoint Read(string text)
    {
        var pieces = text.Split('&');
        if (pieces.Length < PiecesWithoutRoll) throw new FormatException($"[{text}] isn't a point of a curve.");
        return new BezierPoint
        {
            Position = Vector3Transform.DeserializeVector3(pieces[0]),
            Handle1 = Vector3Transform.DeserializeVector3(pieces[1]),
            Handle2 = Vector3Transform.DeserializeVector3(pieces[2]),
            HandleType = (BezierPoint.HandleTypeEnum)new EmumTransform(typeof(BezierPoint.HandleTypeEnum))
                .Deserialize(pieces[3].Trim(), null),
            NormalRotation = pieces.Length == PiecesWithRoll ? NumberText.ReadOrZero(pieces[4]) : 0,
        };
    }
}
