namespace Rollendra.Game.Blocks;

/// <summary>What fragments that list their attributes by hand may ask of the level editor.</summary>
public static class FragmentExtensions
{
    /// <summary>Names the path that a block follows. Nothing is drawn for it: the inspector shows the curve when it is asked to.</summary>
    public static void AddBuilderRenderCurve(this BlockAttribute<BezierCurve> path, SceneObject block, Color color)
    {
    }
}
