using System.Runtime.CompilerServices;
using Rollendra.Engine.Models;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Reads each model of a level once, however many blocks show it and whether or not it is good.</summary>
internal static class LevelModels
{
    /// <summary>By the level's budget, with which they go, and by the file's bytes as its storage keeps them.</summary>
    private static readonly ConditionalWeakTable<LevelBudget, ConditionalWeakTable<byte[], Lazy<Model>>> known = [];

    public static Model Read(ResourceManager resources, string path)
    {
        try
        {
            var bytes = resources.RawStorage.Read(resources.Confine(path)) ?? throw new FileNotFoundException("It can't be read.");
            return known.GetOrCreateValue(LevelBudget.Current).GetValue(bytes, _ => new Lazy<Model>(() => Import(bytes, path))).Value;
        }
        catch (Exception error)
        {
            throw new InvalidDataException($"Cannot load model [{path}]: {error.Message}", error);
        }
    }

    private static Model Import(byte[] bytes, string path)
    {
        var budget = LevelBudget.Current;
        var most = new ModelSize(budget.Left(BudgetKind.Objects), budget.Left(BudgetKind.Triangles), budget.Left(BudgetKind.Pixels));
        var model = ModelFiles.Read(bytes, Path.GetExtension(path.RemoveFromEnd(".bytes")).TrimStart('.'), most);

        // Its pictures stay as long as the model does, however many blocks come and go.
        budget.Draw(model.Parts[0].Mesh, BudgetKind.Pixels, model.Size.Pixels);
        return model;
    }
}
