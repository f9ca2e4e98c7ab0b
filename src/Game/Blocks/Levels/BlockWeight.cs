using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Blocks;

/// <summary>What an object with all below it takes from the level's budget when it is made or copied.</summary>
/// <param name="Triangles">Without those of pieces, which draw for themselves.</param>
internal readonly record struct BlockWeight(long Objects, long Triangles)
{
    public static BlockWeight Of(SceneObject root)
    {
        var filters = root.GetComponentsInChildren<MeshFilter>(includeInactive: true);
        return new BlockWeight(
            root.GetComponentsInChildren<Transform>(includeInactive: true).Count,
            filters.Where(filter => filter.GetComponent<Procedural.ProceduralBase>() is null).Sum(filter => filter.SharedMesh?.TriangleCount ?? 0L));
    }

    public bool Fits(string name) =>
        LevelBudget.Current.Allows(BudgetKind.Objects, Objects, name) && LevelBudget.Current.Allows(BudgetKind.Triangles, Triangles, name);

    public void DrawFor(EngineObject owner)
    {
        LevelBudget.Current.Draw(owner, BudgetKind.Objects, Objects);
        LevelBudget.Current.Draw(owner, BudgetKind.Triangles, Triangles);
    }
}
