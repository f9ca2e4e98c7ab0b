/*
 * Checks what Copies.Make carries over when it copies a component together with its object and
 * children. One case links three parts to each other, copies the root, and then looks at
 * references, stored settings and list contents in the copy.
 */
using Rollendra.Engine.App;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Scene;
using Xunit;

namespace Rollendra.Engine.Tests.Scene;

public sealed class CopyTests : IDisposable
{
    private readonly HeadlessHost host = new();

    public void Dispose() => host.Dispose();

    private sealed class Part : Component
    {
        public Part? Inside;
        public Part? Outside;
        public List<int[]> Numbers = [];
        public Material? Shared;
        [Stored] private string setting = "";
        private int running;

        public event Action? Event;

        public (string Setting, int Running, bool HasHandler) State => (setting, running, Event != null);

        /// <summary>Only the first of these may be copied.</summary>
        public void SetState()
        {
            setting = "set";
            running = 5;
            Event += () => { };
        }
    }

    [Fact]
    public void Copies_have_their_own_settings_and_refer_to_copied_children()
    {
        var outside = new SceneObject("outside").AddComponent<Part>();
        var root = new SceneObject("root").AddComponent<Part>();
        var child = new SceneObject("child", root.Transform).AddComponent<Part>();
        root.Inside = child;
        root.Outside = outside;
        // Root and child now refer to each other, so the copy has to resolve a cycle, and upwards
        // as well as downwards.
        child.Inside = root;
        root.Numbers.Add([1, 2]);
        root.Shared = new Material();
        root.SetState();

        var copy = Copies.Make(root);
        var copiedChild = copy.Transform.GetChild(0).GetComponent<Part>();
        Assert.Same(copiedChild, copy.Inside);
        Assert.Same(copy, copiedChild!.Inside);
        Assert.Same(outside, copy.Outside);
        Assert.Same(root.Shared, copy.Shared);
        Assert.Equal((Setting: "set", Running: 0, HasHandler: false), copy.State);

        // The array is changed only after the copy was made. If the copy shared the list or the
        // array in it, it would show 9 here.
        root.Numbers[0][0] = 9;
        Assert.Equal([1, 2], copy.Numbers[0]);
    }
}
