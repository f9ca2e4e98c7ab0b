using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;
using Rollendra.Game.Blocks;
using Rollendra.Game.Core;
using Rollendra.Game.Data;
using Rollendra.Game.Editor;
using Rollendra.Game.Tests.Editor;
using Rollendra.Game.Ui;
using Rollendra.Game.Workshop;
using Xunit;

namespace Rollendra.Game.Tests.Workshop;

public sealed class UploadDialogTests : IDisposable
{
    private const string Passed = "THE ITEM PASSED THE CHECKS. NOTHING WAS SENT.";

    private readonly EditorRun editor = new();
    private readonly User user;

    public UploadDialogTests() => user = new User(editor.Host);

    private static string Staging => Path.Combine(Application.DataFolder, "Temp", "Staging");

    public void Dispose() => editor.Dispose();

    private void Upload(string? kind)
    {
        SceneManager.Find<UploadDialog>()!.Upload();
        user.Find("WHAT DO YOU WANT TO UPLOAD");
        Assert.False(user.Sees("CAMPAIGN"));
        if (kind is null) user.ClickBackground();
        else user.Click(kind);
    }

    private void Fill(int box, string text) =>
        user.Fill(SceneManager.Find<EditItemInfoDialog>()!.GetComponentsInChildren<InputBox>().ElementAt(box), text);

    private void Confirm(string answer)
    {
        user.Click(GoogleIcons.check);
        user.Find(answer);
        user.Click(GoogleIcons.check);
        Assert.False(user.Sees("UPLOADING..."));
    }

    [Fact]
    public void A_level_is_refused_until_its_form_is_complete()
    {
        LoggedErrors.Expect("You need to provide thumbnail");
        Upload(null);
        Assert.False(Directory.Exists(Staging));

        Upload("LEVEL");
        Confirm("YOU NEED TO PROVIDE THUMBNAIL");

        Upload("LEVEL");
        var picker = SceneManager.Find<TexturePicker>()!;
        picker.Value = "block.json";
        Assert.Null(picker.Value);
        var outside = Path.Combine(Application.DataFolder, "mine.png");
        File.WriteAllBytes(outside, new Texture2D(4, 4).ToPng());
        picker.Pick(outside).Forget();
        user.Click(GoogleIcons.check);
        Assert.Equal("mine.png", picker.Value);

        Fill(0, "Tower");
        Fill(1, "High");
        foreach (var tag in new[] { "hard", "" })
        {
            user.Click(GoogleIcons.add);
            user.Type(tag);
            user.Press(KeyCode.Enter);
        }

        Assert.Equal(["hard"], SceneManager.Find<Chips>()!.Value);
        Confirm(Passed);
        Assert.False(Directory.Exists(Staging));
    }

    [Fact]
    public void A_block_is_packed_with_the_groups_in_it_and_a_picture()
    {
        static TreeNode<SerializedBlock> Holding(SerializedBlock block) => new(null, [new(block)]);
        var blocks = editor.Builder.PrefabProvider.BlockProvider;
        blocks.CreateBlock("Leaf", Holding(new() { ID = "Block" }));
        Context.Instance.GlobalBlockSource.Create("Tree", new BlockGroup { Block = Holding(new() { ID = "Leaf", Group = true }) });

        Upload("BLOCK");
        user.Find("[L] Leaf");
        user.Click("[G] Tree");
        Assert.Contains(user.Texts, text => text.StartsWith("SELECTED BLOCK DOES NOT HAVE"));
        user.Click(GoogleIcons.check);

        user.Find("THUMBNAIL");
        var staging = new JsonFileStorage(Staging);
        var picture = staging.ReadTexture("thumbnail.jpg")!;
        Assert.Equal(512, picture.Width);
        Assert.Equal(Style.Work3.b, picture.GetPixel(0, 0).b, 0.03f);
        Assert.Equal(["Block", null], staging.Read<BlockGroup>("block.json")!.Block!.AllChildren.Select(node => node.Item.ID));
        Fill(1, "Green");
        Confirm(Passed);
    }
}
