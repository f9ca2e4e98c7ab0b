namespace Rollendra.Game.Blocks;

/// <summary>Helpers for fragments that create their attributes in code, and therefore can't use <see cref="DrawPathAttribute"/>.</summary>
public static class FragmentExtensions
{
    /// <summary>Placeholder for drawing a block's path. Does nothing, since the inspector shows the curve on request.</summary>
    public static void AddBuilderRenderCurve(this BlockAttribute<BezierCurve> path, SceneObject block, Color color)
    {
    }
}
