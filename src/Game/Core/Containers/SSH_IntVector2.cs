namespace Rollendra.Game.Core;

/// <summary>The size of a screenshot in pixels.</summary>
public struct SSH_IntVector2(int w, int h)
{
    public int width = w;
    public int height = h;
}
