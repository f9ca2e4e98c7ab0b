using System.Runtime.CompilerServices;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Models;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Reads each model of a level once, however many blocks show it.</summary>
internal static class LevelModels
{
    /// <summary>The models by their files' bytes. An entry lasts as long as its bytes: until the level's storage drops them.</summary>
    private static readonly ConditionalWeakTable<byte[], CachedModel> cache = [];

    public static Model Read(ResourceManager resources, string path)
    {
        try
        {
            var bytes = resources.RawStorage.Read(resources.Confine(path)) ?? throw new FileNotFoundException("It can't be read.");
            return cache.GetOrCreateValue(bytes).GetOrImport(bytes, path);
        }
        catch (Exception error)
        {
            throw new InvalidDataException($"Cannot load model [{path}]: {error.Message}", error);
        }
    }

    /// <summary>
    /// To be called when the editor has removed a model. Models that no block shows any more may then be unloaded to make room for others.
    /// </summary>
    public static void ReleaseUnshown()
    {
        var shown = SceneManager.FindAll<MeshFilter>(includeInactive: true).Select(filter => filter.SharedMesh).ToHashSet();
        foreach (var (_, cached) in cache) cached.ReleaseUnless(shown);
    }

    /// <summary>Reads a model, but none that is larger than what is left of the level's budget.</summary>
    private static Model Import(byte[] bytes, string path)
    {
        var budget = LevelBudget.Current;
        var limit = new ModelSize(budget.Left(BudgetKind.Objects), budget.Left(BudgetKind.Triangles), budget.Left(BudgetKind.Pixels));
        var format = Path.GetExtension(path.RemoveFromEnd(".bytes")).TrimStart('.');
        var model = ModelFiles.Read(bytes, format, limit);

        // The model's textures count for as long as it is loaded, however many blocks come and go.
        budget.Reserve(model.Parts[0].Mesh, BudgetKind.Pixels, model.Size.Pixels);
        return model;
    }

    private sealed class CachedModel
    {
        private Model? model;

        /// <summary>The scene in which the last attempt to read the file failed, and why.</summary>
        private LoadedScene? failedIn;
        private string failure = "";

        /// <summary>Reads the model if necessary. A failure is remembered, so that not every block in the scene tries a bad file.</summary>
        public Model GetOrImport(byte[] bytes, string path)
        {
            if (model is null && failedIn == SceneManager.Active) throw new InvalidDataException(failure);
            try
            {
                if (model is null) Keep(Import(bytes, path));
                LevelBudget.Current.MarkUsed(model!.Parts[0].Mesh);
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
            if (model?.Parts[0].Mesh is { } mesh && !shown.Contains(mesh)) LevelBudget.Current.MarkIdle(mesh);
        }

        private void Keep(Model read)
        {
            model = read;
            read.Parts[0].Mesh.Destroyed += _ => model = null;
        }
    }
}
