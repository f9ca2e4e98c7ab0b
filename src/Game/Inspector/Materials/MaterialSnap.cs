using Rollendra.Engine.Graphics;
using Rollendra.Game.Input;

namespace Rollendra.Game.Inspector;

/// <summary>Takes pictures of materials on a sphere, a square or a cube, and caches each until its material changes.</summary>
public sealed class MaterialSnap : Component
{
    private const int Side = 512;

    /// <summary>The angle at which the square faces the camera, in degrees.</summary>
    private const float SquareTilt = 63.435f;

    /// <summary>Horizontal angle between the camera's direction and the sunlight, in degrees.</summary>
    private const float SunAngle = 35;

    private static readonly Vector3 cameraPosition = new(0, 1, 2);
    private static readonly Color ambient = new(0.25f, 0.25f, 0.25f, 1);

    private readonly Dictionary<(Material?, MaterialPreviewRenderType), (Texture2D Picture, int Version)> pictures = [];
    private Camera camera = null!;
    private bool tookOneThisFrame;

    /// <summary>The caller has to destroy the texture. It's transparent around the shape.</summary>
    public Texture2D Snap(Material? material, MaterialPreviewRenderType render)
    {
        // The field of view is chosen so that the shape fills the picture.
        var (mesh, angles, fieldOfView) = render switch
        {
            MaterialPreviewRenderType.Sphere => (MeshShapes.Sphere, new Vector3(0, 90, 0), 30),
            MaterialPreviewRenderType.Quad => (MeshShapes.Quad, new Vector3(SquareTilt, 0, 0), 30),
            MaterialPreviewRenderType.Cube => (MeshShapes.Cube, Vector3.Zero, 44),
            _ => throw new ArgumentOutOfRangeException(nameof(render)),
        };
        var shape = new SceneObject("Sample", Transform) { Layer = SceneObject.Layer };
        shape.Transform.LocalEulerAngles = angles;
        shape.AddComponent<MeshFilter>().SharedMesh = mesh;

        // The top of the cube is a separate part of its mesh, which needs a material of its own.
        shape.AddComponent<MeshRenderer>().SharedMaterials = material is null ? [] : [material, material];
        camera.FieldOfView = fieldOfView;
        camera.TargetTexture ??= new RenderTexture(Side, Side);

        var ambientBefore = Atmosphere.AmbientLight;
        try
        {
            Atmosphere.AmbientLight = ambient;
            return camera.RenderToTexture(mipChain: true);
        }
        finally
        {
            Atmosphere.AmbientLight = ambientBefore;
            DestroyNow(shape);
        }
    }

    /// <summary>
    /// Takes at most one picture per frame, so call it in every frame. Until the new picture is taken, it returns the old one or null.
    /// </summary>
    public Texture2D? PictureOf(Material? material, MaterialPreviewRenderType render)
    {
        var version = material?.Version ?? 0;
        var isKnown = pictures.TryGetValue((material, render), out var entry);
        if (tookOneThisFrame || (isKnown && entry.Version == version)) return entry.Picture;

        tookOneThisFrame = true;
        DestroyNow(entry.Picture);
        var picture = Snap(material, render);
        pictures[(material, render)] = (picture, version);
        return picture;
    }

    /// <summary>Destroys all cached pictures. <see cref="PictureOf"/> takes new ones when they are needed.</summary>
    public void ClearCache()
    {
        foreach (var (picture, _) in pictures.Values) DestroyNow(picture);
        pictures.Clear();
    }

    protected override void Awake()
    {
        SceneObject.Layer = Layers.BlockPreview;

        // This object's z axis points towards the camera (see cameraPosition), hence the 180 degrees.
        Transform.EulerAngles = new Vector3(0, Light.SunRotation.EulerAngles.y + 180 - SunAngle, 0);
        camera = new SceneObject("Camera", Transform).AddComponent<Camera>();

        // Levels may have a sheet of paper as their background. Leave it out.
        camera.ShowsBackgroundSheet = false;
        camera.Enabled = camera.SunShadows = false;
        camera.BackgroundColor = Color.Clear;
        camera.CullingMask = Layers.Mask(SceneObject.Layer);
        camera.Transform.LocalPosition = cameraPosition;
        camera.Transform.LocalRotation = Quaternion.LookRotation(-cameraPosition);
    }

    protected override void Update() => tookOneThisFrame = false;

    protected override void OnDestroy()
    {
        ClearCache();
        DestroyNow(camera.TargetTexture);
    }
}
