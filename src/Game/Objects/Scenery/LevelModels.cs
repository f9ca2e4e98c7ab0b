using System.Runtime.CompilerServices;
using Rollendra.Engine.Models;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Reads each model of a level once, however many blocks show it.</summary>
internal static class LevelModels
{
    /// <summary>By the file's bytes, with which they go: the level's storage keeps those for as long as the level is open.</summary>
    private static readonly ConditionalWeakTable<byte[], Reading> known = [];

    public static Model Read(ResourceManager resources, string path)
    {
        try
        {
            var bytes = resources.RawStorage.Read(resources.Confine(path)) ?? throw new FileNotFoundException("It can't be read.");
            return known.GetOrCreateValue(bytes).Finish(bytes, path);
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

    private sealed class Reading
    {
        private Model? model;
        private LoadedScene? failedIn;
        private string fault = "";

        /// <summary>One that is bad or has no room is tried again in the next scene.</summary>
        public Model Finish(byte[] bytes, string path)
        {
            if (model is null && failedIn == SceneManager.Active) throw new InvalidDataException(fault);
            try
            {
                return model ??= Import(bytes, path);
            }
            catch (Exception error)
            {
                (failedIn, fault) = (SceneManager.Active, error.Message);
                throw;
            }
        }
    }
}
