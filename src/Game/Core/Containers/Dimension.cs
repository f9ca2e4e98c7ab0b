namespace Rollendra.Game.Core;

/// <summary>A size in whole cells.</summary>
public struct Dimension(int x, int y)
{
    public int x = x;
    public int y = y;
}
