namespace Rollendra.Game.Blocks;

/// <summary>What fragments that list their attributes by hand may ask of the level editor.</summary>
public static class FragmentExtensions
{
    /// <summary>Marks the path that a block follows. It does nothing, since the inspector already shows the curve on request.</summary>
    public static void AddBuilderRenderCurve(this BlockAttribute<BezierCurve> path, SceneObject block, Color color)
    {
    }
}
