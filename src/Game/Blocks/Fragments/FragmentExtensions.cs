namespace Rollendra.Game.Blocks;

/// <summary>For fragments that offer their attributes one by one, and so can't mark them with <see cref="DrawPathAttribute"/>.</summary>
public static class FragmentExtensions
{
    /// <summary>Meant to show the path that a block follows. Does nothing, since the inspector shows the curve on request.</summary>
    public static void AddBuilderRenderCurve(this BlockAttribute<BezierCurve> path, SceneObject block, Color color)
    {
    }
}
