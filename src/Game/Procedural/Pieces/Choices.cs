namespace Rollendra.Game.Procedural;

/// <summary>The choices that several pieces offer. Any number may be selected.</summary>
internal static class Choices
{
    public static Options Create(IEnumerable<string> all, params IEnumerable<string> selected) =>
        new(all, selected, allowOff: true, allowMultiple: true);

    /// <summary>Makes the options from which authors choose which faces of a piece are built.</summary>
    public static Options Sides(params IEnumerable<string> selected) =>
        Create(["Top", "Bottom", "Front", "Back", "Left", "Right"], selected);

    /// <summary>Makes the options from which authors choose along which axes a profile shrinks.</summary>
    public static Options Axes(params IEnumerable<string> selected) => Create(["X", "Y", "Z"], selected);
}
