namespace Rollendra.Game.Ui;

/// <summary>Standard sizes of gaps and paddings, in canvas units.</summary>
public static class Space
{
    public const float Tiny = 8;
    public const float Small = 16;
    public const float Medium = 24;
    public const float Wide = 32;
    public const float Large = 40;
    public const float Huge = 64;

    /// <summary>The margin between the window's edge and the content of a page.</summary>
    public const float Page = 68;
}
