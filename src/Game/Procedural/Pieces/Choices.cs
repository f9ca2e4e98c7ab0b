namespace Rollendra.Game.Procedural;

/// <summary>Creates options that several kinds of pieces have in common. Any number of them may be selected.</summary>
internal static class Choices
{
    public static Options Create(IEnumerable<string> all, params IEnumerable<string> selected) =>
        new(all, selected, allowOff: true, allowMultiple: true);

    /// <summary>Lets authors choose the faces of a piece that are built.</summary>
    public static Options Sides(params IEnumerable<string> selected) =>
        Create(["Top", "Bottom", "Front", "Back", "Left", "Right"], selected);

    /// <summary>Lets authors choose the axes along which a profile shrinks.</summary>
    public static Options Axes(params IEnumerable<string> selected) => Create(["X", "Y", "Z"], selected);
}
