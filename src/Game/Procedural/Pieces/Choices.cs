namespace Rollendra.Game.Procedural;

/// <summary>The choices that several pieces offer. Any number may be selected.</summary>
internal static class Choices
{
    public static Options Create(IEnumerable<string> all, params IEnumerable<string> selected) =>
        new(all, selected, allowOff: true, allowMultiple: true);

    /// <summary>The faces of a piece.</summary>
    public static Options Sides(params IEnumerable<string> selected) =>
        Create(["Top", "Bottom", "Front", "Back", "Left", "Right"], selected);

    /// <summary>The axes along which a profile shrinks.</summary>
    public static Options Axes(params IEnumerable<string> selected) => Create(["X", "Y", "Z"], selected);
}
