using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Marks, such as lines and lights, that show where a trigger volume is. Stretching it doesn't make them thicker.</summary>
public abstract class VolumeMarks : Component, IBlockLoaded
{
    /// <summary>Height of marks above the floor. Without it, the floor would show through.</summary>
    protected const float Lift = 0.015f;

    /// <summary>The parent of all marks. Created by the template.</summary>
    [Stored] private SceneObject marks = null!;

    /// <summary>Creates the marks. Called by the template, so that they exist when a level loads its materials for them.</summary>
    public void Make()
    {
        marks = new SceneObject("Marks", Transform);
        MakeParts();
    }

    protected abstract void MakeParts();

    /// <summary>Adapts the marks to the volume and its settings.</summary>
    /// <param name="size">The size of the volume, which stands on the origin.</param>
    protected abstract void Fit(Vector3 size);

    public virtual void OnLoaded()
    {
        if (GetComponent<TransformFragment>() is { } fragment) fragment.Scale.OnValueChanged += _ => Fit();
        if (GetComponent<RendererFragment>() is { } look) look.Materials.OnValueChanged += _ => Fit();
        Fit();
    }

    /// <summary>Updates the marks. Called automatically when scale or materials change; other settings must call it.</summary>
    public void Fit()
    {
        if (!IsAlive) return;
        var size = Transform.LocalScale.Abs();

        // Cancels the volume's own scale, so that the marks aren't stretched with it.
        marks.Transform.LocalScale = new Vector3(Inverse(size.x), Inverse(size.y), Inverse(size.z));
        Fit(size);
    }

    private static float Inverse(float size) => size > 0 ? 1 / size : 0;

    /// <summary>The parent of all marks. It isn't stretched with the volume, so its children can be measured in world units.</summary>
    protected Transform MarksParent => marks.Transform;

    protected MeshRenderer AddPart(string name, params Material[] materials)
    {
        var part = new SceneObject(name, marks.Transform);
        part.AddComponent<MeshFilter>();
        var renderer = part.AddComponent<MeshRenderer>();
        renderer.SharedMaterials = materials;
        return renderer;
    }

    /// <summary>Adds a part that casts no shadow, such as a line on the floor or a curtain of light.</summary>
    protected MeshRenderer AddPartWithoutShadow(string name, Material material)
    {
        var renderer = AddPart(name, material);
        renderer.ShadowCasting = ShadowCastingMode.Off;
        return renderer;
    }

    protected static void Show(MeshRenderer part, Mesh mesh, Vector3 position = default, Vector3? scale = null)
    {
        part.GetComponent<MeshFilter>()!.SharedMesh = mesh;
        part.Transform.LocalPosition = position;
        part.Transform.LocalScale = scale ?? Vector3.One;
    }

    /// <summary>Gives a curtain of light the level's accent colour, unless the level has stored another material for it.</summary>
    protected void Glow(MeshRenderer part, float strength)
    {
        if (part.SharedMaterial?.Shader != Material.LightCurtain) return;
        var accent = GetComponent<BlockContext>()?.ResourceManager?.MaterialProvider.GetMaterial("Accent");
        part.SharedMaterial =
            new Material(Material.LightCurtain, "Light Curtain") { Color = (accent ?? TemplateMaterials.Accent).Color.WithAlpha(strength) };
    }
}
