/*
 * Edits a private copy of a material. Setting Value clones the material, fills the name and shader
 * fields, and builds one row per shader property; these rows write straight into the copy through
 * bindings. The name is different: it stays in its text box until Value is read. Choosing another
 * shader replaces the copy with a new material and rebuilds the rows.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Inspector;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>The form for a material: its name, its shader, and a row for each property of the shader.</summary>
public sealed class EditMaterial : Form<LevelMaterial>, IView
{
    private const float CaptionWidth = 340;

    /// <summary>Loads the textures of the level or block that the material belongs to. Set this before <see cref="Value"/>.</summary>
    public ResourceManager ResourceManager = null!;

    private LevelMaterial levelMaterial = null!;
    private InputBox nameField = null!;
    private Combobox comboboxField = null!;
    private ColumnLayout propertyContainer = null!;

    public override LevelMaterial Value
    {
        // Returns the working copy itself, not a new clone, so later edits in the form also show
        // in a value that was read earlier.
        get
        {
            levelMaterial.Name = nameField.Value;
            return levelMaterial;
        }
        set
        {
            // Must come before the shader is selected: UseShader compares the selection with this
            // copy, and against the previous material it could replace the copy with a default
            // one.
            levelMaterial = value.Clone();
            nameField.Value = value.Name ?? "";
            comboboxField.Selected.Value = value.Shader;
            CreateFields();
        }
    }

    public bool EditableName
    {
        get => !nameField.ReadOnly;
        set => nameField.ReadOnly = !value;
    }

    /// <summary>Names of other materials. The form refuses them, because saving would overwrite the other material's file.</summary>
    public List<string> TakenNames
    {
        // Finds the validator that IView.Build adds to the name field, so the form must be built
        // first.
        set => nameField.GetComponent<IsUniqueName>()!.usedNames = value;
    }

    protected override int Width => 860;

    void IView.Build()
    {
        this.AsForm(
            FormLine("NAME", nameField = FileNameBox(), CaptionWidth),
            FormLine("SHADER", comboboxField = View<Combobox>(), CaptionWidth),
            Box(UiTheme.Current.Line).Sized(height: UiTheme.Current.Stroke),
            propertyContainer = Column(LineGap));
        nameField.AddValidator<IsUniqueName>();
        comboboxField.As<string>().List.Value = [Material.Standard, Material.Unlit];
        comboboxField.As<string>().Selected.OnValueChanged += UseShader;
    }

    /// <summary>
    /// Switches to a new material with the default properties of the shader. The values entered for
    /// the old shader are dropped, but the name survives, because the Value getter takes it from
    /// the text box.
    /// </summary>
    private void UseShader(string shader)
    {
        if (shader == levelMaterial.Shader) return;
        levelMaterial = shader == Material.Unlit ? LevelMaterial.CreateUnlit() : LevelMaterial.CreateStandard();
        CreateFields();
    }

    private void CreateFields()
    {
        propertyContainer.Transform.DestroyChildren();
        foreach (var prop in levelMaterial.Properties)
        {
            // For example, the key "_BumpMap" becomes the caption "BUMP MAP".
            var caption = prop.Key.Replace("_", "").SplitPascalCase().ToUpperInvariant();
            propertyContainer.Add(FormLine(caption, CreateField(prop), CaptionWidth));
        }
    }

    private Component CreateField(LevelMaterialProperty prop) => prop.Type switch
    {
        LevelMaterialPropertyType.Float => View<InputBox>().With(box => BindingOf<float>(prop).BindProperty(box.AsFloat())),
        LevelMaterialPropertyType.Bool => View<SwitchToggle>().With(toggle => BindingOf<bool>(prop).BindProperty(toggle)),
        LevelMaterialPropertyType.Mode => View<Combobox>().With(box => box.EnumBind(BindingOf<MaterialExtensions.Mode>(prop))),
        LevelMaterialPropertyType.Color => View<ColorBox>().Stretching().With(box => BindingOf<Color>(prop).BindProperty(box)),
        LevelMaterialPropertyType.Texture => View<EditLevelMaterialTexture>().Stretching().With(row =>
        {
            row.ResourceManager = ResourceManager;
            BindingOf<LevelMaterialTexture>(prop).BindProperty(row);
        }),
        _ => throw new ArgumentOutOfRangeException(nameof(prop), prop.Type, $"[{prop.Key}] has no type."),
    };

    /// <summary>
    /// Reads and writes the property directly. A value that is null or of another type reads as the
    /// default of T, such as 0 for a float.
    /// </summary>
    private static PropertyBinding<T> BindingOf<T>(LevelMaterialProperty prop) where T : struct =>
        new(() => prop.Value as T? ?? default, value => prop.Value = value);
}
