using Rollendra.Engine.Graphics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Takes the picture of a block definition, for its card or for sharing it.</summary>
public sealed class ScreenshotPrefab : Component
{
    /// <summary>The caller has to destroy the texture. It's transparent round the block.</summary>
    public Task<Texture2D> SnapScreenshot(string prefabId, int width, int height, bool renderBounds, bool hideEditorGraphics)
    {
        SceneObject? sample = null;
        try
        {
            sample = BuilderManager.Instance.PrefabProvider.CreatePrefabFromId(prefabId, placeholder: true).SceneObject;
            if (hideEditorGraphics)
                sample.GetComponentsInChildren<EditorGraphic>(includeInactive: true).ForEach(graphic => DestroyNow(graphic.SceneObject));

            // Nothing is switched back, because the sample is destroyed afterwards.
            EditorBehaviour.ShowAsInPlay(sample, hideEditorGraphics);

            Texture2D? picture = null;
            var camera = GetComponent<RenderMeshWithBounds>()!;
            camera.RenderBounds = renderBounds;
            var job = new RenderMesh.MeshJob
            {
                Width = width,
                Height = height,
                ObjectFactory = () => sample,
                Callback = result => picture = result,
            };
            camera.Render(job, TextureFormat.RGBA32, useMipMaps: true);
            return Task.FromResult(picture ?? throw new InvalidOperationException($"There is no picture of [{prefabId}]."));
        }
        catch (Exception error)
        {
            return Task.FromException<Texture2D>(error);
        }
        finally
        {
            DestroyNow(sample);
            LevelModels.ReleaseUnshown();
        }
    }
}
