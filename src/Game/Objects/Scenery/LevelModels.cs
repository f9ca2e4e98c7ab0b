using System.Runtime.CompilerServices;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Models;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Loads the models of a level. Each file is imported only once, however many blocks show it.</summary>
internal static class LevelModels
{
    /// <summary>The models by the byte arrays of their files. An entry lasts until the storage drops the array from its cache.</summary>
    private static readonly ConditionalWeakTable<byte[], CachedModel> cache = [];

    public static Model Read(ResourceManager resources, string path)
    {
        try
        {
            var bytes = resources.RawStorage.Read(resources.Confine(path)) ?? throw new FileNotFoundException("It can't be read.");

            // The storage returns the same array for each read of a file, so the array itself can be the key.
            return cache.GetOrCreateValue(bytes).GetOrImport(bytes, path);
        }
        catch (Exception error)
        {
            throw new InvalidDataException($"Cannot load model [{path}]: {error.Message}", error);
        }
    }

    /// <summary>
    /// Must be called when the editor has removed a model from a block. Models that no block shows any more may then be unloaded to make
    /// room for others.
    /// </summary>
    public static void ReleaseUnshown()
    {
        var shown = SceneManager.FindAll<MeshFilter>(includeInactive: true).Select(filter => filter.SharedMesh).ToHashSet();
        foreach (var (_, cached) in cache) cached.ReleaseUnless(shown);
    }

    /// <summary>Returns the object that owns the model's share of the level's budget: its first mesh.</summary>
    private static Mesh BudgetOwner(Model model) => model.Parts[0].Mesh;

    /// <summary>Imports a model. Throws if it is larger than what is left of the level's budget.</summary>
    private static Model Import(byte[] bytes, string path)
    {
        var budget = LevelBudget.Current;
        var limit = new ModelSize(budget.Left(BudgetKind.Objects), budget.Left(BudgetKind.Triangles), budget.Left(BudgetKind.Pixels));

        // In built-in content, ".bytes" is appended to the names of models.
        var format = Path.GetExtension(path.RemoveFromEnd(".bytes")).TrimStart('.');
        var model = ModelFiles.Read(bytes, format, limit);

        // The textures stay in the pixel budget for as long as the model is loaded, however many blocks show it.
        budget.Reserve(BudgetOwner(model), BudgetKind.Pixels, model.Size.Pixels);
        return model;
    }

    private sealed class CachedModel
    {
        private Model? model;

        /// <summary>The scene in which the last attempt to read the file failed, and why.</summary>
        private LoadedScene? failedIn;
        private string failure = "";

        /// <summary>Returns the model, imported if necessary. After a failure, the other blocks of the scene don't try again.</summary>
        public Model GetOrImport(byte[] bytes, string path)
        {
            if (model is null && failedIn == SceneManager.Active) throw new InvalidDataException(failure);
            try
            {
                if (model is null)
                {
                    model = Import(bytes, path);
                    BudgetOwner(model).Destroyed += _ => model = null;
                }

                LevelBudget.Current.MarkUsed(BudgetOwner(model));
                return model;
            }
            catch (Exception error)
            {
                failedIn = SceneManager.Active;
                failure = error.Message;
                throw;
            }
        }

        public void ReleaseUnless(HashSet<Mesh?> shown)
        {
            // There may be room now for a model that was too large.
            failedIn = null;
            if (model is null) return;
            var mesh = BudgetOwner(model);
            if (!shown.Contains(mesh)) LevelBudget.Current.MarkIdle(mesh);
        }
    }
}
